import type { AndroidSigning } from '../../../shared/records/product-code.ts';

export interface SigningAnswers {
  /** The app has been on Google Play. */
  playBefore?: boolean;
  hasKeystore?: boolean;
  /** Play App Signing is on. */
  appSigning?: boolean;
}

export const emptySigningAnswers: SigningAnswers = {};

/** Nothing while a deciding answer is missing. */
export function signingPlan({
  playBefore,
  hasKeystore,
  appSigning,
}: SigningAnswers): AndroidSigning | undefined {
  if (!playBefore) return playBefore === false ? 'fresh' : undefined;
  if (hasKeystore !== false) return hasKeystore && 'keystore';
  if (appSigning === undefined) return undefined;
  return appSigning ? 'reset-upload-key' : 'new-package';
}
