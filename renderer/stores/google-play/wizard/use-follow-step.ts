import { useLayoutEffect, useRef } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { announceReleaseChange } from '../../../release/caches/release-change.ts';
import { useT } from '../../../ui/language/locale.ts';
import { followStep } from '../rules/follow-step.ts';
import type { Wizard } from '../wizard-context.ts';

const isWaiting = ({ setupInFlight, reviewInFlight }: Wizard) => setupInFlight || reviewInFlight;

/** Takes the person along as the release moves on, and tells them when the list of testers has failed. */
export function useFollowStep(wizard: Wizard): void {
  const t = useT(releaseMessages);
  const last = useRef<Wizard>(undefined);
  useLayoutEffect(() => {
    const before = last.current;
    last.current = wizard;
    const step = followStep(before, wizard);
    if (step && step !== wizard.step) wizard.set({ step });
    // The board around the wizard asks the cloud only when it is told to.
    if (before && before.targetStep !== wizard.targetStep) announceReleaseChange(wizard.project.id);
    if (before && isWaiting(before) && !isWaiting(wizard)) wizard.set({ notice: '' });
    const [was, is] = [before?.workflow.testers?.status, wizard.workflow.testers?.status];
    if (was && is && was !== is && (was === 'failed' || is === 'failed'))
      wizard.set({ notice: is === 'failed' ? t('release.sync.failedNotice') : '' });
  });
}
