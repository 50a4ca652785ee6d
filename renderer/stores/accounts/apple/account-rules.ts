import type { AppleAccountLock } from '../../../../shared/records/publishing/cloud-app.ts';
import type { StoreAccessEntry } from '../../../../shared/records/publishing/store-account.ts';

const dayMs = 86_400_000;

export function lockProblemKey({ reason, mine }: AppleAccountLock) {
  if (reason === 'removed_from_shared') return 'apple.lock.removed';
  if (reason === 'own_unbound') return 'apple.lock.unbound';
  return mine ? 'apple.lock.teamOwn' : 'apple.lock.teamShared';
}

/** The account's holder has a day to answer before being asked again. */
export const mayAskForAccess = ({ status, requestedAt }: StoreAccessEntry, now = Date.now()): boolean =>
  status !== 'pending' || !requestedAt || now - Date.parse(requestedAt) > dayMs;
