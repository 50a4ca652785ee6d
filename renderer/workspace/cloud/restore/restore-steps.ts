import type { SessionEvent } from '../../../../shared/records/session-event.ts';

export const restoreStages = ['download', 'unpack', 'install', 'open'] as const;

export interface RestoreProgressState {
  stage: (typeof restoreStages)[number];
  /** In bytes. */
  got?: number;
  total?: number;
  packages?: number;
  log: readonly string[];
}

const earlierLines = 60;

export function advanceRestore(
  now: RestoreProgressState,
  event: SessionEvent['event'],
): RestoreProgressState {
  if (event.type === 'scaffold_log') {
    const added = /added (\d+)/.exec(event.line)?.[1];
    const log = [...now.log.slice(-earlierLines), event.line];
    return { ...now, log, packages: added ? Number(added) : now.packages };
  }
  if (event.type !== 'restore_progress') return now;
  if (event.stage === 'download') return { ...now, stage: 'download', got: event.got, total: event.total };
  return event.stage === 'unpack' || event.stage === 'install' ? { ...now, stage: event.stage } : now;
}

/** Something never looks like nothing. */
export const megabytes = (bytes: number): string => Math.max(bytes && 0.1, bytes / 1024 / 1024).toFixed(1);

const downloadedShare = ({ got = 0, total }: RestoreProgressState) =>
  total ? Math.min(100, Math.round((got / total) * 100)) : undefined;

export function restorePercent(progress: RestoreProgressState): number {
  if (progress.stage === 'download') return Math.max(3, (downloadedShare(progress) ?? 5) * 0.4);
  return progress.stage === 'unpack' ? 45 : 50 + Math.min(45, (progress.packages ?? 0) / 10);
}

export function downloadNote(progress: RestoreProgressState): string | undefined {
  const { got, total } = progress;
  if (got === undefined) return undefined;
  if (!total) return `${megabytes(got)} MB`;
  return `${megabytes(got)} / ${megabytes(total)} MB · ${downloadedShare(progress)}%`;
}
