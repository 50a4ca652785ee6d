import type {
  StoreAccessEntry,
  StoreCredential,
  StoreName,
} from '../../../shared/records/publishing/store-account.ts';

type StoreAccountState = 'unknown' | 'own' | 'shared' | 'pending' | 'none';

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

/** The cloud's own word for the Google Play account in use, which tells what store is really behind it. */
export function playAccountLabel(creds: readonly StoreCredential[] | undefined): string | undefined {
  const accounts = creds?.filter(({ platform }) => platform === 'google');
  return (accounts?.find(({ mine }) => mine) ?? accounts?.[0])?.label;
}
