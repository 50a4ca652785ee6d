import { every } from '../../common/waiting/sleep.ts';
import { within } from '../../common/waiting/within.ts';
import { shouldInstallNow } from './policy.ts';

export interface Presence {
  /** A restart would cut work off. */
  working(): boolean;
  /** The person is in the middle of something that only the screen holds. */
  writing(): Promise<boolean>;
  focused(): boolean;
  away(): Promise<boolean>;
}

/** Settles at a moment at which a restart disturbs nobody. */
export function waitToInstall(presence: Presence, isForced: () => boolean): Promise<void> {
  // A page that hangs, or that a preview's question holds up, doesn't answer.
  const isWriting = () => within(4_000, presence.writing()).catch(() => false);
  let forcedSince = isForced() ? Date.now() : undefined;
  return new Promise((resolve) => {
    const stop = every(5_000, async () => {
      // The system and the page are asked first: a turn may begin while they answer.
      const writing = (await isWriting()) ?? false;
      const away = !writing && presence.focused() && (await presence.away().catch(() => false));
      const now = Date.now();
      forcedSince = isForced() ? (forcedSince ?? now) : undefined;
      const waitedMs = now - (forcedSince ?? now);
      const focused = writing || presence.focused();
      if (!shouldInstallNow({ away, waitedMs, working: presence.working(), focused })) return;
      stop();
      resolve();
    });
  });
}
