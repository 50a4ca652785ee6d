import { expect, test } from 'vitest';
import { noRepoAccess, withRepoUrl } from './repo-access.ts';
import { repoHostLinks } from './repo-host-links.ts';
import { canonicalRepoUrl, parseRepoUrl } from './repo-url.ts';

test.for<[typed: string, url: string, branch?: string]>([
  [' owner/repo.git ', 'owner/repo.git'],
  ['www.github.com/owner/repo/tree/dev/src?x=1#y', 'https://github.com/owner/repo', 'dev'],
  ['http://github.com/owner/repo/blob/main/说明.txt', 'https://github.com/owner/repo'],
  ['git@github.com:owner/repo.git', 'https://github.com/owner/repo'],
  ['https://git.example.com:8443/a/b/c/-/tree/feature', 'https://git.example.com:8443/a/b/c', 'feature'],
  ['https://git.example.com/a/tree/c/issues/4', 'https://git.example.com/a/tree/c'],
  ['https://me:secret@git.example.com/a/b', 'https://git.example.com/a/b'],
])('%s names a repository', ([typed, url, branch]) => {
  const parsed = parseRepoUrl(typed);
  expect(parsed.ok && [parsed.ref.url, parsed.ref.branch]).toEqual([url, branch]);
});

test.for([
  [' ', 'empty'],
  ['https://github.com/owner', 'profile'],
  ['https://github.com', 'notUrl'],
  ['localhost/a/b', 'notUrl'],
  ['github.com/a/b c', 'notUrl'],
  ['github.com/a/b%20c', 'notUrl'],
  ['github.com/a/%E0%A4%A', 'notUrl'],
] as const)('"%s" is refused as %s, and goes on as it is', ([typed, reason]) => {
  expect(parseRepoUrl(typed)).toEqual({ ok: false, reason });
  expect(canonicalRepoUrl(typed)).toBe(typed.trim());
});

test('only a GitLab has pages of its own', () => {
  expect(repoHostLinks('GitLab.example.com').create).toBe('https://GitLab.example.com/projects/new');
  expect(repoHostLinks('git.example.com')).toEqual(repoHostLinks(null));
});

const keyByKey = (text: string) => [...text].map((_key, at) => text.slice(0, at + 1));

test.for<[what: string, before: string, typed: string[], kept: boolean]>([
  ['another repository of the host', 'a/b', ['https://github.com/c/d'], true],
  ['a first address, key by key', '', keyByKey('https://git.example.com/a/b'), true],
  ['another host', 'a/b', ['git@git.example.com:a/b'], false],
  ['another host after emptying the field', 'a/b', ['', 'https://git.example.com/a/b'], false],
  ['another port', 'https://localhost:1/a/b', ['https://localhost:2/a/b'], false],
])('a token and %s', ([, before, typed, kept]) => {
  const access = { ...withRepoUrl(noRepoAccess, before), token: 'secret' };
  expect(typed.reduce(withRepoUrl, access).token).toBe(kept ? 'secret' : '');
});

test.for<[branch: string, typed: string[], taken: string]>([
  ['main', ['github.com/a/b/tree/dev'], 'dev'],
  ['main', keyByKey('github.com/a/b/tree/dev'), 'dev'],
  ['main', ['github.com/a/b/tree/dev', 'github.com/c/d'], 'main'],
  ['mine', ['github.com/a/b/tree/dev'], 'mine'],
])('from the branch %s, the address %j leads to %s', ([branch, typed, taken]) => {
  expect(typed.reduce(withRepoUrl, { ...noRepoAccess, branch }).branch).toBe(taken);
});
