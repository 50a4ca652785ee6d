import type { StoreCredential } from '../../../../shared/records/publishing/store-account.ts';
import type { StoreAccountChoice } from '../../../../shared/records/publishing/submission.ts';

/** The account that an app is released with, until it is locked to one. */
export function storeAccountChoice(
  own: StoreCredential | undefined,
  shared: StoreCredential | undefined,
): StoreAccountChoice | undefined {
  if (own && !(own.prefer_shared && shared)) return 'own';
  return shared && 'shared';
}
