import type { WebFramework } from '../../../shared/records/product-code.ts';
import type { SessionEvent } from '../../../shared/records/session-event.ts';

/** The main process tells the first three; the last is the window's own. */
export const createStages = ['prepare', 'template', 'install', 'open'] as const;
export type CreateStage = (typeof createStages)[number];

export interface Progress {
  /** It comes from a repository and stays as it is. */
  adopting?: boolean;
  stage: CreateStage;
  log: readonly string[];
  /** When that stage began. */
  since?: number;
  /** In percent: only a first start still fetches the building blocks. */
  fetched?: number;
  /** Once the installer has counted them. */
  packages?: { added: number; total: number };
  /** What an adopted repository turned out to be. */
  framework?: WebFramework;
}

/** Adopting has as many stages, under other names. */
export const adoptStages = {
  prepare: 'clone',
  template: 'detect',
  install: 'install',
  open: 'open',
} as const;

const logLines = 61;

export function advanceCreation(now: Progress, event: SessionEvent['event'], at = Date.now()): Progress {
  if (event.type === 'create_progress') return { ...now, stage: event.stage, since: at };
  if (event.type === 'restore_progress') {
    const stage = createStages.find((one) => adoptStages[one] === event.stage) ?? now.stage;
    return { ...now, stage, ...(event.stage === 'detect' && { framework: event.framework }) };
  }
  if (event.type !== 'scaffold_log') return now;
  const log = [...now.log, event.line].slice(-logLines);
  const total = Number(/^Packages: \+(\d+)/.exec(event.line)?.[1] ?? now.packages?.total ?? 0);
  const added = Number(/\badded (\d+)/.exec(event.line)?.[1] ?? now.packages?.added ?? 0);
  return { ...now, log, packages: total ? { total, added: Math.min(added, total) } : undefined };
}

const usualInstallMs = 90_000;

/** Fetching is the longest part of a first start. The install goes by the clock until its packages are counted. */
export function createPercent({ stage, packages, fetched }: Progress, installingMs: number): number {
  const isFirst = fetched !== undefined;
  if (stage === 'prepare') return isFirst ? 0.6 * fetched : 8;
  if (stage === 'template') return isFirst ? 62 : 18;
  if (stage === 'open') return 98;
  const begin = isFirst ? 64 : 25;
  const share = packages ? packages.added / packages.total : Math.min(1, installingMs / usualInstallMs);
  return begin + Math.round(share * (95 - begin));
}

function adoptPercent({ stage, packages }: Progress): number {
  const install = 50 + Math.min(40, Math.round((packages?.added ?? 0) / 10));
  return { prepare: 10, template: 35, install, open: 97 }[stage];
}

export function percentAt(now: number, progress: Progress): number {
  return progress.adopting ? adoptPercent(progress) : createPercent(progress, now - (progress.since ?? now));
}
