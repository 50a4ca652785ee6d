import type { StagingSource } from '../../../shared/records/publishing/publishing.ts';
import { noRepoAccess, type RepoAccess } from '../../repositories/repo-access.ts';
import { canonicalRepoUrl, repoHostOf } from '../../repositories/repo-url.ts';

export const importOrigins = ['repo', 'folder', 'url'] as const;
export type ImportOrigin = (typeof importOrigins)[number];

/** Where the product is. What was typed for one origin stays while another is looked at. */
export interface ImportForm {
  origin: ImportOrigin;
  repo: RepoAccess;
  folder: string;
  siteUrl: string;
}

export const emptyImportForm: ImportForm = { origin: 'repo', repo: noRepoAccess, folder: '', siteUrl: '' };

/** Nothing while the origin's field is blank. */
export function importSource({ origin, repo, folder, siteUrl }: ImportForm): StagingSource | undefined {
  if (origin === 'folder') return folder ? { origin, path: folder } : undefined;
  if (origin === 'url') return siteUrl.trim() ? { origin, siteUrl: siteUrl.trim() } : undefined;
  if (!repo.url.trim()) return undefined;
  // An address whose host can't be told here gets no token.
  const token = repoHostOf(repo.url) && repo.token.trim();
  return {
    origin,
    url: canonicalRepoUrl(repo.url),
    branch: repo.branch.trim() || 'main',
    ...(token && { token }),
  };
}
