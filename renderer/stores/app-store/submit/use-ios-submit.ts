import { useEffect } from 'react';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { hasBoardOpen } from '../../../release/board/board-acts.ts';
import { useSecondTick } from '../../../ui/hooks/time/use-second-tick.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { makeJobs } from '../../../ui/jobs.ts';
import { useT } from '../../../ui/language/locale.ts';
import { type Ask, confirm, useConfirm } from '../../../ui/modal/confirm.tsx';
import { makeStore, patch, useStore } from '../../../ui/store.ts';
import type { ReleaseT } from '../../pieces/release-words.ts';
import { useIsShown } from '../../pieces/use-is-shown.ts';
import { type SubmitPhase, submitForReview } from './submit-for-review.tsx';

interface Progress {
  phase: SubmitPhase;
  since: number;
}

function progressText({ phase, since }: Progress, t: ReleaseT): string | undefined {
  if (phase === 'asking') return undefined;
  if (phase !== 'checking') return t(`iosr.go.${phase}`);
  const seconds = Math.floor((Date.now() - since) / 1000);
  return seconds < 1 ? t('iosr.pre.checking') : t('iosr.pre.checkingFor', { s: seconds });
}

const submissions = makeJobs();
const underWay = makeStore<Readonly<Record<string, Progress | undefined>>>({});

/**
 * Submits for Apple's review, once at a time: every view of the project tells of the same submission. Place
 * `confirmUI` in the view; `busy` says what is being done. `reload` must not fail.
 */
export function useIosSubmit(projectId: string, reload: () => Promise<AppStoreState | undefined>) {
  const t = useT(releaseMessages);
  const [confirmUI, askHere] = useConfirm(t('common.cancel'));
  const isShown = useIsShown();
  useEffect(() => () => submissions.forget(projectId), [projectId]);
  // The checks take minutes, and the person may open another row of the board meanwhile.
  const ask: Ask = async (box) => (isShown() ? askHere(box) : hasBoardOpen(projectId) && confirm(box));
  const job = submissions.useJob(projectId);
  const progress = useStore(underWay, (all) => all[projectId]);
  const tell = (now?: Progress) => patch(underWay, { [projectId]: now });
  const onPhase = (phase: SubmitPhase) => tell({ phase, since: Date.now() });
  const submit = useAction((state: AppStoreState, label: string = t('iosr.go.btn')) =>
    submissions.run(projectId, () =>
      submitForReview(state, { projectId, label, ask, onPhase, reload }).finally(() => tell()),
    ),
  );
  useSecondTick(progress?.phase === 'checking');
  return {
    confirmUI,
    busy: progress && progressText(progress, t),
    error: job?.state === 'failed' ? job.error : '',
    go: submit.run,
  };
}
