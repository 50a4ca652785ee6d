import { cloudTexts } from '../../../shared/text/cloud-texts.ts';
import { rawErrorText } from '../../ui/errors/raw-errors.ts';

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
