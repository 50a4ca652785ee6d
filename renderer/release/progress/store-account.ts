import type { AppleAccountLock } from '../../../shared/records/publishing/cloud-app.ts';
import type {
  StoreAccessEntry,
  StoreCredential,
  StoreName,
} from '../../../shared/records/publishing/store-account.ts';
import type { StoreAccountChoice } from '../../../shared/records/publishing/submission.ts';

/** The person's own account at a store, and the hosted one that they may use. */
export function accountsAt(store: StoreName, creds: readonly StoreCredential[] = []) {
  const usable = creds.filter(({ platform }) => platform === store);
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

/** Whose account the person can publish with at a store; `unknown` until both lists are there. */
export function storeAccountState(
  store: StoreName,
  { creds, access, lock }: StoreAccounts,
): StoreAccountState {
  if (!creds || !access) return 'unknown';
  const { own, hosted } = accountsAt(store, creds);
  const choice = storeAccountChoice(own, hosted, store === 'apple' && lock?.usable ? lock : undefined);
  if (choice) return choice;
  const status = access.find(({ platform }) => platform === store)?.status;
  if (status === 'allowed') return 'shared';
  return status === 'pending' ? 'pending' : 'none';
}

/** The cloud's own word for the Google Play account in use, which tells what store is really behind it. */
export function playAccountLabel(creds: readonly StoreCredential[] | undefined): string | undefined {
  const { own, hosted } = accountsAt('google', creds);
  return (storeAccountChoice(own, hosted) === 'own' ? own : hosted)?.label;
}
