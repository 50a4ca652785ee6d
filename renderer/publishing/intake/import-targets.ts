import type { PublishPlatform, StackCandidate } from '../../../shared/records/product-code.ts';
import { type SigningAnswers, signingPlan } from '../signing/signing-plan.ts';

export const targetChoiceOrder = ['web', 'android', 'ios'] as const;
/** On the start page. */
export const publishTargetOrder = ['web', 'ios', 'android'] as const;

/** Why the code can't go there. */
export function targetBlockReason(candidate: StackCandidate, target: PublishPlatform) {
  if (target === 'web') return candidate.webDeployable ? undefined : 'web-none';
  if (target === 'android') return candidate.android ? undefined : 'android-none';
  if (candidate.iosBuildable) return undefined;
  return candidate.ios ? 'ios-phase2' : 'ios-none';
}

export const availableTargets = (candidate: StackCandidate): PublishPlatform[] =>
  targetChoiceOrder.filter((target) => !targetBlockReason(candidate, target));

export function toggleTarget(
  chosen: PublishPlatform[],
  target: PublishPlatform,
  candidate?: StackCandidate,
): PublishPlatform[] {
  if (chosen.includes(target)) return chosen.filter((other) => other !== target);
  return candidate && targetBlockReason(candidate, target) ? chosen : [...chosen, target];
}

/** All of them when none is preferred. */
export function preferTargets(
  targets: PublishPlatform[],
  preferred: readonly PublishPlatform[],
): PublishPlatform[] {
  const both = targets.filter((target) => preferred.includes(target));
  return both.length > 0 ? both : targets;
}

export const pickCandidate = (
  candidates: readonly StackCandidate[],
  appRoot?: string,
): StackCandidate | undefined =>
  candidates.length === 1 ? candidates[0] : candidates.find((candidate) => candidate.appRoot === appRoot);

/** The text that says why the product can't be made yet. */
export function missingToFinish(targets: readonly PublishPlatform[], answers: SigningAnswers, name: string) {
  if (targets.length === 0) return 'pubw.needTarget';
  if (targets.includes('android') && !signingPlan(answers)) return 'pubb.add.needSigning';
  return name.trim() ? undefined : 'pubw.needName';
}
