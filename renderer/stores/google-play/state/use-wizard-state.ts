import { useEffect, useLayoutEffect, useMemo } from 'react';
import { velmora } from '../../../ui/bridge.ts';
import { usePolling } from '../../../ui/hooks/time/use-polling.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useWindowFocus } from '../../../ui/hooks/use-window-focus.ts';
import { useStore } from '../../../ui/store.ts';
import { isUnderWay } from '../rules/release-tasks.ts';
import { standingOf } from '../rules/standing.ts';
import type { Wizard } from '../wizard-context.ts';
import { type AutosavedDraft, autosavedDraftOf } from './autosaved-draft.ts';
import { makeWizardActions } from './wizard-actions.ts';
import { closedWizard, type WizardProps, type WizardState } from './wizard-state.ts';

const pollMs = 15_000;

const keepPolling = ({ workflow, autoFilling }: WizardState, { submission, running }: WizardProps) =>
  Boolean(submission || running || autoFilling || workflow?.listingPush?.pending) ||
  isUnderWay(workflow?.testers) ||
  isUnderWay(workflow?.setup);

/** A wizard opens afresh, unless the last one left work behind. */
function reopen({ store }: AutosavedDraft): void {
  store.set((now) => (now.dirty || now.saving || now.autoFilling || now.imageJob ? now : closedWizard));
}

/** `wizard` is missing until the workflow has been read. */
export function useWizardState(props: WizardProps) {
  const { project, readOnly, accountMissing, submission } = props;
  const autosaved = autosavedDraftOf(project.id);
  const latest = useLatest(props);
  const actions = useMemo(() => makeWizardActions(autosaved, () => latest.current), [autosaved, latest]);
  const state = useStore(autosaved.store);
  const credential = readOnly || accountMissing ? undefined : props.credential;

  useLayoutEffect(() => {
    reopen(autosaved);
    return () => void autosaved.flush();
  }, [autosaved]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a submission that has moved on changes the workflow
  useEffect(() => {
    autosaved.setViewer({ credential, readOnly });
    autosaved.loadWorkflow();
  }, [autosaved, credential, readOnly, submission?.status]);

  // The person has just seen the console close; how its tasks ended shall not wait for the next poll.
  useEffect(
    () =>
      velmora.onPlayCreationLocalStatus(({ status }) => status === 'idle' && void autosaved.loadWorkflow()),
    [autosaved],
  );
  usePolling(() => autosaved.loadWorkflow(), pollMs);
  const inBackground = !useWindowFocus() && keepPolling(state, props);
  useEffect(() => {
    if (!inBackground) return;
    const timer = setInterval(() => autosaved.loadWorkflow(), pollMs);
    return () => clearInterval(timer);
  }, [inBackground, autosaved]);

  const hasAscApp = Boolean(useLoaded(project.id, () => velmora.appStoreState(project.id)).value?.ascAppId);
  const { workflow, draft } = state;
  const known = workflow && draft && { ...props, ...state, workflow, draft };
  const wizard: Wizard | undefined = known && {
    ...known,
    ...standingOf(known),
    ...autosaved,
    ...actions,
    hasAscApp,
  };
  return { wizard, loadError: state.loadError, loadWorkflow: autosaved.loadWorkflow };
}
