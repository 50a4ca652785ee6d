import type { ReleaseTask } from '../../../../shared/records/publishing/release-workflow.ts';
import { isBeingDone } from '../../../../shared/release/task-status.ts';

/** After so long, people are advised to speak to the account's holder themselves. */
export const nudgeAfterHours = 4;

export const isUnderWay = (task: Pick<ReleaseTask, 'status'> | undefined): boolean =>
  task?.status === 'pending' || isBeingDone(task?.status);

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
