import { useEffect } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { hasOwnServer } from '../../../../shared/products/products.ts';
import { stateOf } from '../../../../shared/release/steps.ts';
import type { FocusRowKey } from '../../../release/board/publish-focus.ts';
import { hasUnsavedListing } from '../../../release/draft/form-edits.ts';
import { useReviewLoginGate } from '../../../release/draft/review-login-gate.ts';
import { sendProductionUpdate } from '../../../release/google-play/production-update.ts';
import { useIosSubmit } from '../../../stores/app-store/submit/use-ios-submit.ts';
import { velmora } from '../../../ui/bridge.ts';
import { useT } from '../../../ui/language/locale.ts';
import { buildFailedTitle, buildFixRequest } from '../../builds/build-failure.ts';
import { backendDeploys } from '../../go-live/backend-deploys.ts';
import { useBoard } from '../board-context.ts';
import { focusCardFor } from './cards/focus-card-for.ts';
import type { FocusAct } from './cards/focus-card-spec.ts';
import { focusInputOf } from './focus-input.ts';
import { sendEscalationReport } from './send-escalation-report.tsx';

/** The facts of the chosen system, its card, and what the card's buttons do. */
export function useFocusSide(open: (row: FocusRowKey) => void) {
  const t = useT(publishMessages);
  const { project, loggedIn, board, extras, actions, os, statuses, act } = useBoard();
  const isIos = os === 'ios' && loggedIn;
  const { appStore, reloadAppStore } = extras;
  const submit = useIosSubmit(project.id, reloadAppStore);
  const { gate } = useReviewLoginGate(project.id, extras.release, isIos);
  const deploy = backendDeploys.useJob(project.id);
  useEffect(() => () => backendDeploys.forget(project.id), [project.id]);
  const input = focusInputOf(board, extras, statuses[os], {
    project: project.name,
    hasBackend: loggedIn && hasOwnServer(project),
    deploying: deploy?.state === 'running',
    reviewPending: isIos && extras.release ? gate !== 'ok' : undefined,
  });
  // A build that Apple has processed is one more to release.
  const processed = isIos && stateOf(input.steps, 'process') === 'done' ? input.build?.id : undefined;
  useEffect(() => {
    if (processed) reloadAppStore();
  }, [processed, reloadAppStore]);
  const card = focusCardFor(input, t);
  const failures = { resubmit: submit.error, deploy: deploy?.state === 'failed' ? deploy.error : '' };
  const next = card?.primary?.act;
  const failure = next === 'resubmit' || next === 'deploy' ? failures[next] : '';

  async function run(wanted: FocusAct): Promise<string | undefined> {
    const { build, update, tfLink } = input;
    if (typeof wanted === 'object') open(wanted.open);
    else if (wanted === 'build') act({ kind: 'build', target: os });
    else if (wanted === 'fix' && build)
      act({ kind: 'fix', req: buildFixRequest(build, os, buildFailedTitle(os, t)) });
    else if (wanted === 'report' && card?.report) return sendEscalationReport(project.id, card.report);
    // with its row closed, the listing can't save what was typed in it
    else if (wanted === 'resubmit' && hasUnsavedListing(project.id)) open('release');
    else if (wanted === 'resubmit') await (appStore && submit.go(appStore));
    else if (wanted === 'publish' && update && (await sendProductionUpdate(project.id, update)))
      actions.load();
    else if (wanted === 'update') {
      await velmora.appStoreAction(project.id, 'update');
      await reloadAppStore();
      open('release');
    } else if (wanted === 'deploy')
      await backendDeploys.run(project.id, () => velmora.appBackendDeploy(project.id));
    else if (wanted === 'copy' && tfLink) {
      await navigator.clipboard.writeText(tfLink);
      return t('focus.h.copied');
    }
    return undefined;
  }
  return { input, card, run, submit, failure };
}
