import type { Repository } from 'es-git';
import { pathOf } from '../saving/changes.ts';

export function ignoredPaths(repo: Repository): string[] {
  const ignored = [...repo.statuses().iter()].filter((entry) => entry.status().ignored);
  return ignored.map(pathOf).filter((path) => path !== undefined);
}
