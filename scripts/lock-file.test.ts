import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

// npm drops those that the registry lacks for a moment, and then never asks for them on the systems that need them.
test('the lock file holds the packages of every system', () => {
  const lock = JSON.parse(readFileSync(new URL('../package-lock.json', import.meta.url), 'utf8'));
  const locked: Record<string, { optionalDependencies?: Record<string, string> }> = lock.packages;
  const asked = Object.values(locked).flatMap((one) => Object.keys(one.optionalDependencies ?? {}));
  const paths = Object.keys(locked);
  expect(asked.filter((name) => !paths.some((path) => path.endsWith(`node_modules/${name}`)))).toEqual([]);
});
