import { mkdtemp, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { utils, type WorkSheet, write } from '@e965/xlsx';
import { expect, test } from 'vitest';
import { writeZip } from '../../../common/archives/write-zip.ts';
import { readPackage } from '../package/read-package.ts';
import { buildPresentation } from '../slides/build-presentation.ts';
import { markdownToDocx } from '../word/markdown-to-docx.ts';
import { documentLook } from './document-look.ts';
import { previewFile } from './preview-file.ts';

async function fileOf(name: string, content: string | Buffer = ''): Promise<string> {
  const file = join(await mkdtemp(join(tmpdir(), 'preview-')), name);
  await writeFile(file, content);
  return file;
}

function workbook(Sheets: Record<string, WorkSheet>): Buffer {
  return write({ SheetNames: Object.keys(Sheets), Sheets }, { type: 'buffer', bookType: 'xlsx' });
}

test.each([
  ['a.HTML', 60, { kind: 'page' }],
  ['a.exe', 0, { kind: 'none', reason: 'type' }],
  ['a.txt', 21, { kind: 'none', reason: 'size' }],
  ['a.png', 51, { kind: 'none', reason: 'size' }],
  ['a.png', 1, { kind: 'binary', mime: 'image/png' }],
])('%s of %d MiB', async (name, mebibytes, preview) => {
  const file = await fileOf(name);
  await truncate(file, mebibytes * 1024 * 1024);
  expect(await previewFile(file)).toMatchObject(preview);
});

test.each([
  ['json', '{"a":[1]}', '{\n  &quot;a&quot;: [\n    1'],
  ['json', '[12345678901234567890,1.10]', '  12345678901234567890,\n  1.10\n'],
  ['json', '{<broken', '<pre>{&lt;broken</pre>'],
  ['md', '<script>x()</script>', '&lt;script&gt;x()&lt;/script&gt;'],
  ['md', 'a <img src=x> `<b>`', 'a &lt;img src=x&gt; <code>&lt;b&gt;</code>'],
  ['md', '**注意：**这是', '<strong>注意：</strong>这是'],
  ['csv', '\ufeff名称,号\n<b>,007', '<td>名称</td><td>号</td></tr><tr><td>&lt;b&gt;</td><td>007</td>'],
])('%s: %s', async (ext, text, html) => {
  expect((await documentLook(Buffer.from(text), ext)).body).toContain(html);
});

test('a workbook shows tabs and formulas without a value, and says when it is cut', async () => {
  const rows = (count: number) => utils.aoa_to_sheet(Array.from({ length: count }, (_, row) => [row + 1]));
  const whole = await documentLook(workbook({ One: rows(1000) }), 'xlsx');
  expect(whole.note).toBeUndefined();
  expect(whole.body).not.toContain('<label');

  const sum = { '!ref': 'A1:A2', A1: { t: 'n', f: 'SUM(Long!A:A)' }, A2: { t: 'n', v: 45292, z: 'm/d/yy' } };
  const cut = await documentLook(workbook({ Long: rows(1001), 'A&B': sum }), 'xlsx');
  expect(cut.note?.key).toBe('file.sheetCutNote');
  expect(cut.body).not.toContain('>1001<');
  expect(cut.body).toMatch(/>A&amp;B<\/label>.*>1000<.*>=SUM\(Long!A:A\)<.*>2024-01-01</);
});

test('slides show their words, tables and charts in order', async () => {
  const series = [{ name: 'Loans', values: [3, 5] }];
  const bytes = await buildPresentation([
    { title: '工具 <shed>' },
    { title: 'Prices', table: [['Tool'], ['Ladder']] },
    { title: 'Trend', chart: { type: 'bar', labels: ['May', 'June'], series } },
  ]);
  const { body, note } = await documentLook(bytes, 'pptx');
  expect(body).toMatch(/工具 &lt;shed&gt;.*>Ladder<\/td>.*<svg.*>June</s);
  expect(note).toMatchObject({ key: 'file.slidesNote', params: { n: 3 } });
});

test('a bullet in a font of signs is shown as one', async () => {
  const parts = [...(await readPackage(await buildPresentation([{ title: 'A', bullets: ['one'] }]), 'pptx'))];
  const foreign = parts.map(([name, part]): [string, string | Buffer] => [
    name,
    name.startsWith('ppt/slides/slide')
      ? String(part).replace(/<a:buChar[^>]*>/, '<a:buFont typeface="Wingdings"/><a:buChar char="l"/>')
      : part,
  ]);
  expect((await documentLook(await writeZip(foreign), 'pptx')).body).toMatch(/>•<\/span><span [^>]*>one</);
});

test('a Word file is shown; cut off, or under another name, it is refused in plain words', async () => {
  const word = await markdownToDocx('# 价目表');
  expect(await previewFile(await fileOf('a.docx', word))).toMatchObject({
    html: expect.stringContaining('价目表'),
  });
  for (const file of [
    fileOf('a.docx', word.subarray(0, 500)),
    fileOf('a.xls', word),
    fileOf('a.pptx', word),
  ]) {
    await expect(previewFile(await file)).rejects.toMatchObject({ code: 'file.unreadable' });
  }
});
