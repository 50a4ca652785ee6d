import type { SessionEvent } from '../../../shared/records/session-event.ts';

/** The main process tells the first three; the last is the window's own. */
export const createStages = ['prepare', 'template', 'install', 'open'] as const;
export type CreateStage = (typeof createStages)[number];

export interface Progress {
  stage: CreateStage;
  log: readonly string[];
  /** Once the installer has counted them. */
  packages?: { added: number; total: number };
}

const logLines = 61;

export function advance(now: Progress, event: SessionEvent['event']): Progress {
  if (event.type === 'create_progress') return { ...now, stage: event.stage };
  if (event.type !== 'scaffold_log') return now;
  const log = [...now.log, event.line].slice(-logLines);
  const total = Number(/^Packages: \+(\d+)/.exec(event.line)?.[1] ?? now.packages?.total ?? 0);
  const added = Number(/\badded (\d+)/.exec(event.line)?.[1] ?? now.packages?.added ?? 0);
  return { ...now, log, packages: total ? { total, added: Math.min(added, total) } : undefined };
}

const usualInstallMs = 90_000;

/** The install goes by the clock, or by its packages when those are ahead. */
export function createPercent({ stage, packages }: Progress, elapsedMs: number): number {
  if (stage !== 'install') return { prepare: 8, template: 18, open: 100 }[stage];
  const share = Math.max(elapsedMs / usualInstallMs, packages ? packages.added / packages.total : 0);
  return Math.min(95, 25 + Math.round(share * 70));
}

/** How much of the boat stands at that percentage. */
export function hullShares(percent: number) {
  const between = (from: number, to: number) => Math.min(1, Math.max(0, (percent - from) / (to - from)));
  return { frames: between(0, 25), planks: between(25, 85), paint: between(85, 95), sail: between(95, 100) };
}
