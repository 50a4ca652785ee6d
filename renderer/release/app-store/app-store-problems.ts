import type { AppStoreState } from '../../../shared/records/publishing/app-store-release.ts';
import { cloudTexts } from '../../../shared/text/cloud-texts.ts';
import { compareVersions } from '../../../shared/versions.ts';
import { rawErrorText } from '../../ui/errors/raw-errors.ts';

/** App Privacy is answered during the submission, so it never stands in its way. */
export const submitBlockers = (blockers: readonly string[]): string[] =>
  blockers.filter((field) => field !== 'appPrivacy');

export function rejectedWithNewerBuild(
  state: AppStoreState | undefined,
): { old: string; next: string } | undefined {
  const [old, next] = [state?.versionString, state?.build?.version];
  return state?.stage === 'rejected' && old && next && compareVersions(next, old) > 0
    ? { old, next }
    : undefined;
}

/** What Apple wants to be set in App Store Connect first. */
export function ascSetupErrors(error: string | undefined): ('pricing' | 'paid' | 'medical')[] {
  const raw = rawErrorText(error ?? '');
  const price =
    cloudTexts.applePriceMissing.test(raw) &&
    cloudTexts.appleAutoPriceFailed.test(raw) &&
    (cloudTexts.appleMayBePaid.test(raw) ? 'paid' : 'pricing');
  const medical = cloudTexts.appleMedicalDevice.test(raw) && 'medical';
  return ([price, medical] as const).filter((setting) => setting !== false);
}

/** Apple got a submission without the version in it. */
export const isVersionMissing = (error: string | undefined): boolean =>
  /appStoreVersions must be included|approved appStoreVersions/i.test(rawErrorText(error ?? ''));

/** The next submission sets it to free by itself. */
export function isPricingMissing(error: string | undefined): boolean {
  const raw = rawErrorText(error ?? '');
  return cloudTexts.applePriceMissing.test(raw) && !cloudTexts.appleAutoPriceFailed.test(raw);
}
