import type { VersionPlan } from '../../../shared/bridge/play-store.ts';

/** A store takes each version once, so the version of the last store build is raised. */
export function planVersionBump(current: string | null, last?: string | null): VersionPlan {
  if (!current) return { current, next: null, willBump: false };
  const willBump = last === current;
  return { current, next: willBump ? raised(current) : current, willBump };
}

/** A version with more than numbers in it is its owner's to raise. */
function raised(version: string): string {
  const [, major, minor = 0, patch = 0] = /^(\d+)(?:\.(\d+))?(?:\.(\d+))?$/.exec(version.trim()) ?? [];
  return major ? `${Number(major)}.${Number(minor)}.${Number(patch) + 1}` : version;
}
