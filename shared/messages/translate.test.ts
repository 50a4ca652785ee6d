import { describe, expect, it } from 'vitest';
import { chooseLocale, detectLocale } from './languages.ts';
import { defineMessages, formatMessage, makeTranslator } from './translate.ts';

const catalogue = defineMessages({
  zh: { 'file.count': '{n} 个文件', 'file.close': '关闭', 'stage.draft': '' },
  en: { 'file.count': '{n} files', 'stage.draft': '' },
  id: { 'file.count': '{n} file' },
});

describe('looking up a text', () => {
  it.each([
    ['the language’s own text', 'id', 'file.count', '3 file'],
    ['Chinese for a text that the language lacks', 'en', 'file.close', '关闭'],
    ['an empty text as it is', 'en', 'stage.draft', ''],
    ['the key when no language has it', 'en', 'stage.unheardOf', 'stage.unheardOf'],
    ['the key when it is the name of something every object has', 'en', 'constructor', 'constructor'],
  ] as const)('gives %s', (_what, locale, key, text) => {
    expect(makeTranslator(catalogue, locale).built(key, { n: 3 })).toBe(text);
  });
});

it('shows a word of the cloud that has no text as it came', () => {
  const stage = (word: string) => makeTranslator(catalogue, 'en').word(`stage.${word}` as 'stage.draft');
  expect([stage('draft'), stage('in_dispute')]).toEqual(['', 'in dispute']);
});

describe('filling in a text', () => {
  it.each([
    ['zero, false and nothing written', '{a}|{b}|{c}', { a: 0, b: false, c: '' }, '0|false|'],
    ['no value: left as written', '{a} {b} {c}', { a: null, b: undefined }, '{a} {b} {c}'],
    ['a value that looks like a placeholder', '{a} {b}', { a: '{b}', b: '$&' }, '{b} $&'],
    ['braces around anything but a name', '{a b} {a-b} {a}', { a: 1 }, '{a b} {a-b} 1'],
    ['no params at all', '{a}', undefined, '{a}'],
  ])('%s', (_what, template, params, text) => {
    expect(formatMessage(template, params)).toBe(text);
  });
});

describe('choosing the language', () => {
  it.each([
    [['in-ID'], 'id'],
    [['zh-Hant-TW'], 'zh'],
    [['de', 'id-ID', 'en'], 'id'],
    [['fr-FR', 'de'], 'en'],
    [['ing', 'zha'], 'en'],
    [[], 'en'],
  ])('%j is spoken to in %s', (tags, locale) => {
    expect(detectLocale(tags)).toBe(locale);
  });

  it.each([
    ['id', 'zh', 'id'],
    ['xx', 'zh', 'zh'],
    [undefined, 'system', 'en'],
  ])('forced %s, chosen %s: %s', (forced, chosen, locale) => {
    expect(chooseLocale(forced, chosen, ['en-GB'])).toBe(locale);
  });
});
