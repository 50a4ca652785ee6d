import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { collectFiles } from '../../../common/files/walk-files.ts';
import { locales } from '../../../shared/messages/languages.ts';

const templates = join(import.meta.dirname, '../../../packages/templates');

/** The keys of a table by language, such as `{ zh, en }` or `zh: …`. */
const hasTexts = (code: string, locale: string) =>
  new RegExp(`(?:[{,]|^) *${locale}(?:[:,]| })`, 'm').test(code);

test('the starters and their kits speak every language that a product can be made in', async () => {
  const files = (await collectFiles(templates)).filter((path) => /\.tsx?$/.test(path));
  const codes = await Promise.all(files.map((path) => readFile(join(templates, path), 'utf8')));
  const speaking = files.flatMap((path, index) => {
    const code = codes[index] ?? '';
    return hasTexts(code, 'zh')
      ? [{ path, silent: locales.filter((locale) => !hasTexts(code, locale)) }]
      : [];
  });
  expect(speaking.length).toBeGreaterThan(9);
  expect(speaking.filter(({ silent }) => silent.length > 0)).toEqual([]);
});
