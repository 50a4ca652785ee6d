import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { boardCache, boardLoadedRecently } from './board-cache.ts';
import { readCached, writeCached } from './cached.ts';
import { makeProjectCache } from './project-cache.ts';

const week = 7 * 24 * 3_600_000;
const storage = new Map<string, string>();
beforeEach(() => {
  storage.clear();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, text: string) => storage.set(key, text),
  });
});
afterEach(() => vi.unstubAllGlobals());

test.for([
  ['{"at":1,"v":"kept"}', 'kept'],
  ['{"at":0,"v":"a week old"}', null],
  ['{"at":"1","v":"no time"}', null],
  ['{"at":1}', null],
  ['{"at":1,', null],
] as const)('%s reads as %s', ([text, value]) => {
  storage.set('key', text);
  expect(readCached('key', undefined, week)).toBe(value);
});

test('a value that is too large leaves the earlier one', () => {
  writeCached('key', 'small');
  writeCached('key', 'x'.repeat(400_000));
  expect(readCached('key')).toBe('small');
});

test('a password stays in memory, and the next start knows its copy for an old one', () => {
  const start = () => makeProjectCache('release', (stored): stored is object => stored !== null);
  const release = (password: string) => ({ draft: { reviewLogin: { username: 'reviewer', password } } });
  const cache = start();
  const heard = vi.fn();
  cache.subscribe(heard);
  cache.entry('shop').set(release('hunter22'));

  expect(heard).toHaveBeenCalledOnce();
  expect(cache.get('shop')).toEqual({ value: release('hunter22'), loadedAt: expect.any(Number) });
  expect([...storage.values()].join()).not.toContain('hunter22');
  expect(start().get('shop')).toEqual({ value: release('') });
  expect(start().get('other')).toBeUndefined();
});

test('a stored board is drawn when it is whole, but has not been loaded', () => {
  const store = (id: string, board: object) =>
    storage.set(`tova.pubBoard.${id}`, JSON.stringify({ at: Date.now(), board }));
  store('whole', { rows: [], source: {} });
  store('damaged', { rows: [] });
  expect(boardCache.get('whole')).toBeDefined();
  expect(boardLoadedRecently('whole')).toBe(false);
  expect(boardCache.get('damaged')).toBeUndefined();
});
