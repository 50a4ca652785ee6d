import { parseRepoUrl, repoHostOf } from './repo-url.ts';

/** The fields that say where a repository is and how to get in. */
export interface RepoAccess {
  url: string;
  branch: string;
  token: string;
  /** The last host that the address has named, also while it is emptied and typed anew. */
  host?: string;
}

export const noRepoAccess: RepoAccess = { url: '', branch: 'main', token: '' };

export const isOtherBranch = (branch: string): boolean => !['', noRepoAccess.branch].includes(branch.trim());

/** Empty when the address shows none. */
export function shownBranch(url: string): string {
  const parsed = parseRepoUrl(url);
  return (parsed.ok && parsed.ref.branch) || '';
}

/**
 * A token that was typed for one host must never be sent to another. The branch that an address shows comes along,
 * unless the person has set one.
 */
export function withRepoUrl(access: RepoAccess, url: string): RepoAccess {
  const host = repoHostOf(url) ?? access.host;
  const isOtherHost = access.host !== undefined && host !== access.host;
  const isSet = isOtherBranch(access.branch) && access.branch !== shownBranch(access.url);
  return {
    url,
    host,
    branch: isSet ? access.branch : shownBranch(url) || noRepoAccess.branch,
    token: isOtherHost ? '' : access.token,
  };
}
