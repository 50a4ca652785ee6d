export const githubHost = 'github.com';

export interface RepoRef {
  host: string;
  /** `owner/name`, or deeper on hosts with nested groups. */
  path: string;
  url: string;
  /** When the address shows a branch. */
  branch?: string;
}

/** `profile`: the page of an account, not of one of its repositories. */
export type RepoUrlResult =
  { ok: true; ref: RepoRef } | { ok: false; reason: 'empty' | 'profile' | 'notUrl' };

const repoSegmentPattern = /^[\w.-]+$/;
const shortForm = /^[\w.-]+\/[\w.-]+$/;

/** With these a host's pages go on behind a repository's path. */
const repoRouteWords = new Set(
  'tree blob issues pull pulls actions settings commits commit releases wiki projects security branches tags'.split(
    ' ',
  ),
);

const notUrl = { ok: false, reason: 'notUrl' } as const;
export const withoutGit = (path: string) => path.replace(/\.git$/, '');
const sshAsHttps = (text: string) => text.replace(/^git@([^:\s]+):(\S+)$/, 'https://$1/$2');

/** The repository in almost anything that people copy from a code host. */
export function parseRepoUrl(typed: string): RepoUrlResult {
  const text = typed.trim();
  if (!text) return { ok: false, reason: 'empty' };
  if (shortForm.test(text)) return { ok: true, ref: { host: githubHost, path: withoutGit(text), url: text } };

  const written = sshAsHttps(text);
  const address = URL.parse(/^[a-z]+:\/\//i.test(written) ? written : `https://${written}`);
  if (!address?.hostname.includes('.') || /\s/.test(text)) return notUrl;
  const pieces = decodedPieces(address.pathname);
  if (pieces.length < 2) return pieces.length === 1 ? { ok: false, reason: 'profile' } : notUrl;

  const host = address.host.replace(/^www\./, '');
  const { keep, branch } = repoPathParts(host, pieces);
  if (!keep.every((piece) => repoSegmentPattern.test(piece))) return notUrl;
  const path = withoutGit(keep.join('/'));
  return { ok: true, ref: { host, path, url: `https://${host}/${path}`, ...(branch && { branch }) } };
}

/** None when an escape is broken. */
function decodedPieces(path: string): string[] {
  try {
    return path.split('/').filter(Boolean).map(decodeURIComponent);
  } catch {
    return [];
  }
}

function repoPathParts(host: string, pieces: string[]): { keep: string[]; branch?: string } {
  const branchAt = (at: number) => (pieces[at] === 'tree' ? pieces[at + 1] : undefined);
  if (host === githubHost) return { keep: pieces.slice(0, 2), branch: branchAt(2) };
  const dash = pieces.indexOf('-', 2);
  if (dash >= 0) return { keep: pieces.slice(0, dash), branch: branchAt(dash + 1) };
  const route = pieces.findIndex((piece, at) => at >= 2 && repoRouteWords.has(piece));
  return { keep: route >= 0 ? pieces.slice(0, route) : pieces };
}

/** What isn't understood here goes on as it is: the main process says what is wrong with it. */
export function canonicalRepoUrl(text: string): string {
  const parsed = parseRepoUrl(text);
  return parsed.ok ? parsed.ref.url : text.trim();
}

/** Where a token would be sent; nothing while the host is still being typed. */
export function repoHostOf(text: string): string | undefined {
  const parsed = parseRepoUrl(text);
  if (parsed.ok) return parsed.ref.host;
  const written = sshAsHttps(text.trim());
  return /^[a-z]+:\/\/[^/]+\//i.test(written) ? URL.parse(written)?.host.replace(/^www\./, '') : undefined;
}
