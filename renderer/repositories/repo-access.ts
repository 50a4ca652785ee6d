import { repoHostOf } from './repo-url.ts';

/** The fields that say where a repository is and how to get in. */
export interface RepoAccess {
  url: string;
  branch: string;
  token: string;
  /** The last host that the address has named, also while it is emptied and typed anew. */
  host?: string;
}

export const noRepoAccess: RepoAccess = { url: '', branch: 'main', token: '' };

/** A token that was typed for one host must never be sent to another. */
export function withRepoUrl(access: RepoAccess, url: string): RepoAccess {
  const host = repoHostOf(url) ?? access.host;
  const isOtherHost = access.host !== undefined && host !== access.host;
  return { ...access, url, host, token: isOtherHost ? '' : access.token };
}
