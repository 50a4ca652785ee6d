import type { VersionPlan } from '../../../shared/bridge/areas/release/play-store.ts';
import { nextVersion } from '../../../shared/versions.ts';

/** A store takes each version once, so the version of the last store build is raised. */
export function planVersionBump(current: string | null, last?: string | null): VersionPlan {
  if (!current) return { current, next: null, willBump: false };
  const willBump = last === current;
  return { current, next: willBump ? raised(current) : current, willBump };
}

/** A version with more than numbers in it is its owner's to raise. */
const raised = (version: string): string =>
  (/^\d+(\.\d+){0,2}$/.test(version.trim()) && nextVersion(undefined, version)) || version;
