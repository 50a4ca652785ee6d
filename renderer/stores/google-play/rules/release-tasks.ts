import type { ReleaseTask } from '../../../../shared/records/publishing/release-workflow.ts';

/** After so long, people are advised to speak to the account's holder themselves. */
export const nudgeAfterHours = 4;

const activeTaskStatuses: readonly unknown[] = ['pending', 'confirmed', 'running'];

export const isUnderWay = (task: Pick<ReleaseTask, 'status'> | undefined): boolean =>
  activeTaskStatuses.includes(task?.status);

export function measureWait(
  isoTime: string | undefined,
  now = Date.now(),
): { unit: 'now' | 'min' | 'hour' | 'day'; n: number } | undefined {
  const minutes = Math.floor((now - Date.parse(isoTime ?? '')) / 60_000);
  if (Number.isNaN(minutes)) return undefined;
  if (minutes < 1) return { unit: 'now', n: 0 };
  if (minutes < 60) return { unit: 'min', n: minutes };
  return minutes < 2880
    ? { unit: 'hour', n: Math.floor(minutes / 60) }
    : { unit: 'day', n: Math.floor(minutes / 1440) };
}

/** Why the list of testers can't go to Google Play yet. */
export function testerSyncBlocker<Key extends string>(standing: {
  blocked?: Key;
  playAppMissing: boolean;
  setupFirst: boolean;
  emails: number;
  markets: number;
}) {
  if (standing.blocked) return standing.blocked;
  if (standing.playAppMissing) return 'release.syncWhy.playApp';
  if (standing.setupFirst) return 'release.syncWhy.setup';
  if (!standing.emails) return 'release.syncWhy.emails';
  return standing.markets ? undefined : 'release.syncWhy.markets';
}
