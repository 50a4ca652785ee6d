import type { UsageSummary } from '../../../shared/bridge/areas/cloud.ts';
import { velmora } from '../../ui/bridge.ts';
import { makeStore, watch } from '../../ui/store.ts';
import { type SessionState, session } from '../state/session.ts';

/** The last 30 days of whoever is signed in; a new record whenever usage may have changed. */
export const usage30 = makeStore<UsageSummary | undefined>(undefined);

const userIdOf = ({ auth }: SessionState) => auth?.user?.id;

export async function refreshUsage(): Promise<void> {
  const userId = userIdOf(session.get());
  if (userId === undefined) return;
  const summary = await velmora.cloudUsage().catch(() => undefined); // the old figures stay
  if (summary && userIdOf(session.get()) === userId) usage30.set(summary);
}

/** Follows sign-ins and finished turns. Answers how to stop. */
export function watchUsage(): () => void {
  const stopWatching = watch(session, userIdOf, () => {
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
