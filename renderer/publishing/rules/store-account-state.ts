import type { StoreAccessEntry, StoreCredential, StoreName } from '../../../shared/records/store-account.ts';

export type StoreAccountState = 'unknown' | 'own' | 'shared' | 'pending' | 'none';

/** Whose account the person can publish with at a store; `unknown` until both lists are there. */
export function storeAccountState(
  store: StoreName,
  creds?: readonly StoreCredential[],
  access?: readonly StoreAccessEntry[],
): StoreAccountState {
  if (!creds || !access) return 'unknown';
  const usable = creds.filter(({ platform }) => platform === store);
  if (usable.some(({ mine }) => mine)) return 'own';
  const status = access.find(({ platform }) => platform === store)?.status;
  if (status === 'allowed' || usable.length > 0) return 'shared';
  return status === 'pending' ? 'pending' : 'none';
}
