import { useEffect, useRef, useState } from 'react';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { useSecondTick } from '../../../common/hooks/time/use-second-tick.ts';
import { useAction } from '../../../common/hooks/use-action.ts';
import { useT } from '../../../common/language/locale.ts';
import { type Ask, confirm, useConfirm } from '../../../common/modal/confirm.tsx';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { hasBoardOpen } from '../../release/app-store/board-acts.ts';
import type { ReleaseT } from '../../release/release-words.ts';
import { type SubmitPhase, submitForReview } from './submit-for-review.tsx';

interface Progress {
  phase: SubmitPhase;
  since: number;
}

function progressText({ phase, since }: Progress, t: ReleaseT): string | undefined {
  if (phase === 'asking') return undefined;
  if (phase !== 'checking') return t(`iosr.go.${phase}`);
  const s = Math.floor((Date.now() - since) / 1000);
  return s < 1 ? t('iosr.pre.checking') : t('iosr.pre.checkingFor', { s });
}

/** Submits for Apple's review. Place `confirmUI` in the view; `busy` says what is being done. `reload` must not fail. */
export function useIosSubmit(projectId: string, reload: () => Promise<AppStoreState | undefined>) {
  const t = useT(releaseMessages);
  const [confirmUI, askHere] = useConfirm(t('common.cancel'));
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  // The checks take minutes, and the person may open another row of the board meanwhile.
  const ask: Ask = async (box) => (isShown.current ? askHere(box) : hasBoardOpen(projectId) && confirm(box));
  const [progress, setProgress] = useState<Progress>();
  const onPhase = (phase: SubmitPhase) => setProgress({ phase, since: Date.now() });
  const submit = useAction((state: AppStoreState, label: string = t('iosr.go.btn')) =>
    submitForReview(state, { projectId, label, ask, onPhase, reload }).finally(() => setProgress(undefined)),
  );
  useSecondTick(progress?.phase === 'checking');
  return { confirmUI, busy: progress && progressText(progress, t), err: submit.error, go: submit.run };
}
