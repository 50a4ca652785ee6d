import { expect, test } from 'vitest';
import { joinPath } from './join-path.ts';

test.each([
  ['/work/shop/', '.', '/work/shop/'],
  ['/work/shop/', 'web/dist', '/work/shop/web/dist'],
  ['C:\\shop\\', 'web/dist', 'C:\\shop\\web\\dist'],
  ['/work/a\\b', 'web', '/work/a\\b/web'],
])('%s and %s', (base, rel, path) => expect(joinPath(base, rel)).toBe(path));
