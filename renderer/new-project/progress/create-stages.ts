import type { WebFramework } from '../../../shared/records/product-code.ts';
import type { SessionEvent } from '../../../shared/records/session-event.ts';

/** The main process tells the first three; the last is the window's own. */
export const createStages = ['prepare', 'template', 'install', 'open'] as const;
export type CreateStage = (typeof createStages)[number];

export interface Progress {
  stage: CreateStage;
  log: readonly string[];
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

export function advance(now: Progress, event: SessionEvent['event']): Progress {
  if (event.type === 'create_progress') return { ...now, stage: event.stage };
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

/** The install goes by the clock, or by its packages when those are ahead. */
export function createPercent({ stage, packages }: Progress, elapsedMs: number): number {
  if (stage !== 'install') return { prepare: 8, template: 18, open: 100 }[stage];
  const share = Math.max(elapsedMs / usualInstallMs, packages ? packages.added / packages.total : 0);
  return Math.min(95, 25 + Math.round(share * 70));
}

export function adoptPercent({ stage, packages }: Progress): number {
  const install = 50 + Math.min(40, Math.round((packages?.added ?? 0) / 10));
  return { prepare: 10, template: 35, install, open: 97 }[stage];
}

/** How much of the boat stands at that percentage. */
export function hullShares(percent: number) {
  const between = (from: number, to: number) => Math.min(1, Math.max(0, (percent - from) / (to - from)));
  return { frames: between(0, 25), planks: between(25, 85), paint: between(85, 95), sail: between(95, 100) };
}
