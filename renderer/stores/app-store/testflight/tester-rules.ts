import type { TestersAdded, TestflightTester } from '../../../../shared/bridge/areas/release/app-store.ts';
import { stepsAt } from '../../../../shared/release/steps.ts';
import type { PublishTranslate } from '../../../release/progress/os-texts.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';

const testerSteps = ['accept', 'join', 'install'] as const;

/** Joining the testers follows by itself once the invitation is accepted. */
export const testerStepStates = (state: TestflightTester['state']) =>
  stepsAt(testerSteps, state === 'installed' ? 3 : state === 'waiting' ? 2 : 0);

/** What became of the addresses that were taken; the refused ones are told apart. */
export function addedText({ added, invited, skipped, mailed }: TestersAdded, t: PublishTranslate): string {
  const counts = [
    ['tft.added', added.length],
    ['tft.invited', invited.length],
    ['tft.skipped', skipped.length],
    ['tft.mailed', mailed],
  ] as const;
  return counts.flatMap(([key, n]) => (n > 0 ? t(key, { n }) : [])).join('; ');
}

/** The guide as plain text, for a chat. */
export function installInstructions(app: string, pendingInvite: boolean, t: PublishTranslate): string {
  return [
    t('tfi.title'),
    `1. ${t('tfi.s1Plain')} ${outsideAddresses.testflightApp}`,
    `2. ${t('tfi.s2')}`,
    `3. ${t('tfi.s3', { app })}`,
    ...(pendingInvite ? [t('tfi.invite')] : []),
  ].join('\n');
}
