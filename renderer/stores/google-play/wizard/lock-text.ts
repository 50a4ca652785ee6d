import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { currentT } from '../../../ui/language/locale.ts';
import { stepInstead } from '../rules/follow-step.ts';
import type { Standing } from '../rules/standing.ts';
import { type PlayStep, stepNumber } from '../rules/steps.ts';

export function lockText(standing: Standing, step: PlayStep): string {
  const t = currentT(releaseMessages);
  return step === 'check' && standing.awaitingProductionAccess
    ? t('release.next.waitAccess')
    : t('release.lockedStep', { n: stepNumber(stepInstead(standing, step)) });
}
