import { every } from '../../common/waiting/sleep.ts';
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
  let forcedSince = isForced() ? Date.now() : undefined;
  return new Promise((resolve) => {
    const stop = every(5_000, async () => {
      // The system and the page are asked first: a turn may begin while they answer.
      const writing = await presence.writing().catch(() => false);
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
