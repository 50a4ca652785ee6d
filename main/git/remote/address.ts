import { serviceHosts } from '../../settings/service-hosts.ts';
import { invalidError } from './git-error.ts';

export interface RepoAccess {
  /** From `normalizeRepoAddress`. */
  url: string;
  token?: string;
}

export interface GitTarget extends RepoAccess {
  /** The repository's branch that the project follows. */
  branch: string;
  /** The person agrees that a push takes keys along. */
  withKeys?: boolean;
}

export interface GitCredentials {
  username: string;
  password: string;
}

/** `owner/name` alone is a repository on GitHub. */
export const withRepoHost = (address: string): string =>
  /^[\w.-]+\/[\w.-]+$/.test(address) ? `${serviceHosts.github}/${address}` : address;

/** Takes what people copy from a repository's page, also `owner/name` and the form for SSH. */
export function normalizeRepoAddress(text: string): string {
  const address = withRepoHost(text.trim()).replace(/^git@([^:/]+):\/?/, 'https://$1/');
  const url = URL.parse(address);
  if (!url) throw invalidError('bad-url');
  if (url.protocol !== 'https:') throw invalidError('https-only');
  if (url.username || url.password) throw invalidError('cred-in-url');
  const path = url.pathname.replace(/\/+$/, '').replace(/\.git$/, '');
  if (path.split('/').filter(Boolean).length < 2) throw invalidError('bad-url');
  return `https://${url.host}${path}.git`;
}

/** `owner/name`, for a repository on GitHub. */
export function githubSlug(url: string): string | null {
  const start = `${serviceHosts.github}/`;
  if (!url.startsWith(start)) return null;
  return /^([^/]+\/[^/]+?)(\.git)?$/.exec(url.slice(start.length))?.[1] ?? null;
}

/** The account's token goes where this says yes, so another port or a name before an `@` is another host. */
export function isGithubRemote(url: string): boolean {
  const address = URL.parse(url.replace(/^git@([^:/]+)[:/]/i, 'https://$1/'));
  return /^https?:$/.test(address?.protocol ?? '') && address?.host === new URL(serviceHosts.github).host;
}

export const gitAuth = ({ url, token }: RepoAccess): GitCredentials | undefined =>
  token ? { username: isGithubRemote(url) ? 'x-access-token' : 'oauth2', password: token } : undefined;
