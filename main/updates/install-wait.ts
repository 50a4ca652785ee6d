import { every } from '../../common/waiting/sleep.ts';
import { shouldInstallNow } from './policy.ts';

export interface Presence {
  /** A restart would cut work off. */
  working(): boolean;
  focused(): boolean;
  away(): Promise<boolean>;
}

/** Settles at a moment at which a restart disturbs nobody. */
export function waitToInstall(presence: Presence, isForced: () => boolean): Promise<void> {
  let forcedSince = isForced() ? Date.now() : undefined;
  return new Promise((resolve) => {
    const stop = every(5_000, async () => {
      // The system is asked first: a turn may begin while it answers.
      const away = presence.focused() && (await presence.away().catch(() => false));
      const now = Date.now();
      forcedSince = isForced() ? (forcedSince ?? now) : undefined;
      const waitedMs = now - (forcedSince ?? now);
      if (!shouldInstallNow({ away, waitedMs, working: presence.working(), focused: presence.focused() }))
        return;
      stop();
      resolve();
    });
  });
}
