import { expect, it } from 'vitest';
import { isSafePath } from './paths.ts';

it.each([
  ['src/页面.tsx', true],
  ['.github/a..b/.gitignore', true],
  ['../outside', false],
  ['/etc/passwd', false],
  ['a/.GIT/hooks/pre-commit', false],
  ['.g\u200cit/config', false],
  ['git~1/config', false],
  ['.git. /config', false],
])('%j may be written: %s', (path, safe) => expect(isSafePath(path)).toBe(safe));

it('knows the separators of Windows', () => {
  expect(isSafePath('a\\..\\..\\b', true)).toBe(false);
  expect(isSafePath('a\\b', false)).toBe(true);
});
