import type { UsageSummary } from '../../../shared/bridge/areas/cloud.ts';
import { velmora } from '../../ui/bridge.ts';
import { makeStore, watch } from '../../ui/store.ts';
import { session, signedInUserId } from '../state/session.ts';

/** The last 30 days of whoever is signed in; a new record whenever usage may have changed. */
export const usage30 = makeStore<UsageSummary | undefined>(undefined);

export async function refreshUsage(): Promise<void> {
  const userId = signedInUserId(session.get());
  if (userId === undefined) return;
  const summary = await velmora.cloudUsage().catch(() => undefined); // the old figures stay
  if (summary && signedInUserId(session.get()) === userId) usage30.set(summary);
}

/** Follows sign-ins and finished turns. Answers how to stop. */
export function watchUsage(): () => void {
  const stopWatching = watch(session, signedInUserId, () => {
    usage30.set(undefined);
    refreshUsage();
  });
  refreshUsage();
  const stopListening = velmora.onSessionEvent(({ event }) => {
    if (event.type === 'turn_end') refreshUsage();
  });
  return () => {
    stopWatching();
    stopListening();
  };
}
