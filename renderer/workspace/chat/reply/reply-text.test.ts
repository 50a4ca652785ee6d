/*
 * Pins down how the text of a reply is turned into what is shown, spoken and copied. The cases
 * follow a reply from its raw text through the removal of next steps, the rewording and the
 * linking, then check where links lead, where streamed Markdown is parted into blocks and when
 * drawing it is given up.
 */
import { expect, test } from 'vitest';
import { drawMarkdown } from './draw-markdown.tsx';
import { type LinkTarget, linkTarget } from './link-target.ts';
import {
  keptReplyText,
  liveReplyText,
  parseNextChips,
  spokenReplyText,
  storedReplyText,
} from './reply-text.ts';
import { splitBlocks } from './split-blocks.ts';

// In the second case the middle piece has 28 characters, more than the 16 a chip may have, and is
// dropped, while the last loses its brackets. Of five pieces the fifth falls to the default limit
// of 4. With two NEXT lines both leave the body, but only the later one gives chips.
test.each([
  ['Done.', 'Done.', []],
  [
    'Done.\n\nNEXT: Add prices | A piece that is far too long | 「加图片」',
    'Done.',
    ['Add prices', '加图片'],
  ],
  ['a\n\n**next：** 一｜二｜三｜四｜五\n\nb', 'a\n\nb', ['一', '二', '三', '四']],
  ['text\n\nNEXT: one\n\nmore\nNEXT: two', 'text\n\nmore', ['two']],
  ['What comes next: tests', 'What comes next: tests', []],
])('the next steps of %j', (text, body, next) => {
  expect(parseNextChips(text)).toEqual({ body, next });
});

// Only the stored, spoken and kept forms rename buttons; the live one leaves the old name and
// holds back the technical part. The kept form has no links, as it is meant for use outside the
// app. '(stopped)' has 9 characters, under the limit of 12, so an aborted turn keeps nothing.
test('a reply is read, streamed, spoken and kept, each in its own form', () => {
  const text =
    '点「打包 App…」，再到「管理 → 环境变量」。\n【技术细节】Manage > Environment variables\nNEXT: 加图片';
  expect(storedReplyText(text)).toEqual({
    body: '点「发布 App」，再到[「管理 → 环境变量」](tova://env)。',
    tech: '[Manage > Environment variables](tova://env)',
  });
  expect(liveReplyText(text)).toBe('点「打包 App…」，再到[「管理 → 环境变量」](tova://env)。');
  expect(keptReplyText({ text })).toBe(
    '点「发布 App」，再到「管理 → 环境变量」。\n【技术细节】Manage > Environment variables',
  );
  expect(spokenReplyText('## New\n**Done**: _see_ [the plan](plan.md) in `my_file_name`\nNEXT: more')).toBe(
    'New\nDone: see the plan in my_file_name',
  );
  expect(keptReplyText({ text: '(stopped)', turnOutcome: 'aborted' })).toBe('');
});

// A row without a second value expects its text back unchanged, through the default of `shown`.
// That covers the paths inside code, where the last fence is still open and yet must not yield a
// link.
test.each([
  ['Ready.\n\nNEXT: Add rules\n\nMended.\n\nNEXT: Add', 'Ready.\n\nMended.'],
  ['Ready.\n\nNEX', 'Ready.'],
  ['`Manage → Environment variables`\n```\nManage > Environment variables', undefined],
])('while it streams in, %j reads %j', (text, shown = text) => {
  expect(liveReplyText(text)).toBe(shown);
});

// Paths come out percent-decoded, and '%2Fetc' is turned down just like '/etc/passwd', so encoding
// a leading slash gains nothing. The scheme is refused in mixed case too.
test.each<readonly [string, LinkTarget]>([
  ['https://example.com/a', { kind: 'outside', url: 'https://example.com/a' }],
  ['mailto:nina@example.com', { kind: 'outside', url: 'mailto:nina@example.com' }],
  ['docs/%E6%96%B9%E6%A1%88%20v2.md', { kind: 'file', path: 'docs/方案 v2.md' }],
  ['tova://env', { kind: 'env' }],
  ...['', '/etc/passwd', '%2Fetc', '//example.com', '%5C%5Chost', 'C:/x', 'JavaScript:x', 'tova://other'].map(
    (href) => [href, { kind: 'none' }] as const,
  ),
])('the link %j', (href, target) => {
  expect(linkTarget(href)).toEqual(target);
});

// Each row lists the blocks expected. The list without end is parted because its first item, with
// over 2000 characters, exceeds the 1500 after which items may be separated.
test.each([
  ['paragraphs', ['one\ntwo\n\n', 'three\n']],
  ['a loose list', ['Steps:\n\n1. a\n\n   more\n\n2. b\n\n', 'After\n']],
  ['fences', ['````md\n```\n\nin\n````\n\n', '~~~\nstill open\n\nin\n']],
  ['backticks that are no fence', ['```a``` b\n\n', 'c\n']],
  ['a list without end', [`- ${'a'.repeat(2000)}\n`, '- b\n']],
])('streamed text is parted only between its blocks: %s', (_, blocks) => {
  // splitBlocks puts a newline after every line, the last one included, so the input must lack its
  // final newline for the joined blocks to match.
  expect(splitBlocks(blocks.join('').slice(0, -1))).toEqual(blocks);
});

// The first four tangles are deep, 1000 levels each, and the last is long instead, with 4000 short
// lists. `undefined` is the sign that no drawing was made; the closing check makes sure that 50
// repeats of ordinary nesting still get one.
test('what is nested beyond reading, or takes too long, stays plain text', () => {
  const levels = (line: (indent: string) => string) =>
    Array.from({ length: 1000 }, (_, level) => line('  '.repeat(level))).join('\n');
  const tangles = [
    '> '.repeat(1000),
    levels((indent) => `${indent}- a`),
    levels((indent) => `> ${indent}1. a`),
    levels((indent) => `${indent.replaceAll('  ', '\t')}* a\n`),
    '- a\n\nb\n\n'.repeat(4000),
  ];
  expect(tangles.map(drawMarkdown)).toEqual(tangles.map(() => undefined));
  expect(drawMarkdown(`${'> 1. a\n>    - b\n'.repeat(50)}\n- c`)).toBeDefined();
});
