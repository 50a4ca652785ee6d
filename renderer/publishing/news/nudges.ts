import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { CloudSubmission } from '../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport } from '../../../shared/records/publishing/publish-board.ts';
import { storeRowsOf } from '../../../shared/release/store-rows.ts';
import { newestFirst } from '../../../shared/release/submissions.ts';

type NudgeKey = `pubn.${`${StorePlatform}Ready` | 'buildFailed' | 'submitFailed' | 'tfReady'}`;

/** What to tell, and the system whose side of the board it is about. */
export interface Nudge {
  key: NudgeKey;
  os: StorePlatform;
}

/** Each entry is parts joined by colons: status and build, or system, id, status and TestFlight stage. */
export type BoardSnapshot = Partial<Record<StorePlatform | 'sub', string>>;

export function boardSnapshot(board: BoardReport, subs: readonly CloudSubmission[]): BoardSnapshot {
  const snapshot: BoardSnapshot = {};
  for (const { target, status, build } of storeRowsOf(board))
    snapshot[target] = `${status}:${build?.id ?? ''}`;
  const [newest] = newestFirst(subs);
  if (newest) snapshot.sub = [newest.platform, newest.id, newest.status, newest.testflight?.stage].join(':');
  return snapshot;
}

/** What has happened between two looks that is worth telling. */
export function nudgeFor(before: BoardSnapshot | undefined, now: BoardSnapshot): Nudge | undefined {
  if (!before) return undefined;
  for (const os of ['android', 'ios'] as const) {
    if (now[os] === before[os]) continue;
    if (now[os]?.startsWith('ready:')) return { key: `pubn.${os}Ready`, os };
    if (now[os]?.startsWith('failed:')) return { key: 'pubn.buildFailed', os };
  }
  if (!now.sub || now.sub === before.sub) return undefined;
  const os = now.sub.startsWith('ios:') ? 'ios' : 'android';
  const [status, stage] = now.sub.split(':').slice(-2);
  if (status === 'failed' || stage === 'failed' || stage === 'rejected')
    return { key: 'pubn.submitFailed', os };
  return status === 'done' && stage && stage !== 'processing'
    ? { key: 'pubn.tfReady', os: 'ios' }
    : undefined;
}
