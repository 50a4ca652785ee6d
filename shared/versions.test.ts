import { expect, test } from 'vitest';
import { nextVersion } from './versions.ts';

test.each([
  ['1.0.0', '1.0.0', '1.0.1'],
  ['1.10', '1.9', '1.10'],
  ['1.2.0', '1.2.3', '1.2.4'],
  ['beta', '2.0.0-rc1', '2.0.1'],
  [undefined, '2.3', '2.3.1'],
  ['1.0.0', null, '1.0.0'],
  ['1.0.0', 'unknown', '1.0.0'],
])('%s with %s in the store is released as %s', (current, live, next) => {
  expect(nextVersion(current, live)).toBe(next);
});
