// biome-ignore lint/style/noRestrictedImports: tests run in Node
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

const namesIn = (theme: string) => {
  const css = readFileSync(new URL(`./${theme}.css`, import.meta.url), 'utf8');
  return [...new Set(css.match(/--[\w-]+(?=:)/g))].sort();
};

test('every colour has a value in both themes', () => {
  expect(namesIn('dark')).toEqual(namesIn('light'));
  expect(namesIn('light')).toContain('--text');
});
