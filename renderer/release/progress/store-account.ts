import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { AppleAccountLock } from '../../../shared/records/publishing/cloud-app.ts';
import type { StoreAccessEntry, StoreCredential } from '../../../shared/records/publishing/store-account.ts';
import type { StoreAccountChoice } from '../../../shared/records/publishing/submission.ts';

const storeOf = { ios: 'apple', android: 'google' } as const;

/** The person's own account at a system's store, and the hosted one that they may use. */
export function accountsAt(os: StorePlatform, creds: readonly StoreCredential[] = []) {
  const usable = creds.filter(({ platform }) => platform === storeOf[os]);
  return { own: usable.find(({ mine }) => mine), hosted: usable.find(({ mine, shared }) => !mine && shared) };
}

/** The account that an app goes out with: the one that it is locked to, else the one that the person prefers. */
export function storeAccountChoice(
  own: StoreCredential | undefined,
  hosted: StoreCredential | undefined,
  lock?: AppleAccountLock,
): StoreAccountChoice | undefined {
  if (lock?.locked) return lock.mine ? 'own' : 'shared';
  if (own && !(own.prefer_shared && hosted)) return 'own';
  return hosted && 'shared';
}

export interface StoreAccounts {
  creds?: readonly StoreCredential[];
  access?: readonly StoreAccessEntry[];
  /** Only Apple's store has one. */
  lock?: AppleAccountLock;
}

type StoreAccountState = 'unknown' | 'own' | 'shared' | 'pending' | 'none';

/** Whose account the person can publish with for a system; `unknown` until both lists are there. */
export function storeAccountState(
  os: StorePlatform,
  { creds, access, lock }: StoreAccounts,
): StoreAccountState {
  if (!creds || !access) return 'unknown';
  const { own, hosted } = accountsAt(os, creds);
  const choice = storeAccountChoice(own, hosted, os === 'ios' && lock?.usable ? lock : undefined);
  if (choice) return choice;
  const status = access.find(({ platform }) => platform === storeOf[os])?.status;
  if (status === 'allowed') return 'shared';
  return status === 'pending' ? 'pending' : 'none';
}

/** The cloud's own word for the Google Play account in use, which tells what store is really behind it. */
export function playAccountLabel(creds: readonly StoreCredential[] | undefined): string | undefined {
  const { own, hosted } = accountsAt('android', creds);
  return (storeAccountChoice(own, hosted) === 'own' ? own : hosted)?.label;
}
