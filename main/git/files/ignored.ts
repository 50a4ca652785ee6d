import type { Repository } from 'es-git';
import { pathOf } from '../saving/changes.ts';
import { exclude } from './exclude.ts';
import { isInternalPath } from './paths.ts';

export function ignoredPaths(repo: Repository): string[] {
  const ignored = [...repo.statuses().iter()].filter((entry) => entry.status().ignored);
  return ignored.map(pathOf).filter((path) => path !== undefined);
}

/** Another commit's `.gitignore` may not know of today's secrets and dependencies: they must not become part of the product. */
export function keepIgnored(repo: Repository, paths: string[]): void {
  const exposed = paths.filter((path) => !isInternalPath(path) && !repo.isPathIgnored(path));
  exclude(
    repo,
    exposed.map((path) => `/${path.replace(/[\\*?[\]]|\s$/g, '\\$&')}`),
  );
}
