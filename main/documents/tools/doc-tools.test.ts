import { readdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { writeZip } from '../../../common/archives/write-zip.ts';
import { callerOf, folderWith } from '../../agent/tools/tools.fixture.ts';
import { readZipEntries } from '../package/read-package.ts';
import { createDocTools } from './doc-tools.ts';

const noPage = () => Promise.reject(new Error('Nothing is drawn here'));

async function project() {
  const [root, desktop] = await Promise.all([folderWith(), folderWith()]);
  const made: string[] = [];
  const tools = createDocTools({
    root,
    windows: { session: noPage, openHiddenPage: noPage },
    attachments: () => [],
    onFile: (path) => made.push(path),
    userDirs: { desktop, downloads: desktop },
  });
  return { root, desktop, made, call: callerOf(tools) };
}

const sheets = [{ name: 'Prices', rows: [['梯子', 5]] }];
const ops = [{ op: 'set', cell: 'B1', value: 6 }];

test('a workbook is made, changed in a copy, read and put on the desktop', async () => {
  const { call, made, desktop } = await project();
  await call('excel_create', { path: 'docs/list', sheets });
  expect(await call('excel_edit', { path: 'docs/list.xlsx', ops })).toContain('改了 1 处。');
  expect(made).toEqual(['docs/list.xlsx', 'docs/list-修改版.xlsx']);
  const texts = await Promise.all(made.map((path) => call('read_document', { path })));
  expect(texts).toEqual([5, 6].map((price) => `[xlsx]\n## 工作表:Prices\n梯子\t${price}`));
  await call('save_to_desktop', { path: 'docs/list.xlsx' });
  expect(await readdir(desktop)).toEqual(['list.xlsx']);
});

test('a workbook with macros can be read, and keeps its ending', async () => {
  const { call, made, root } = await project();
  await call('excel_create', { path: 'docs/list', sheets });
  await rename(join(root, 'docs/list.xlsx'), join(root, 'docs/list.XLSM'));
  for (const more of [{}, { saveAs: 'docs/new.xlsx' }, { overwrite: true }])
    await call('excel_edit', { path: 'docs/list.XLSM', ops, ...more });
  expect(made.slice(1)).toEqual(['docs/list-修改版.XLSM', 'docs/new.xlsm', 'docs/list.XLSM']);
  expect(await call('read_document', { path: 'docs/new.xlsm' })).toContain('梯子\t6');
  // Under the other ending it would be the original itself.
  await call('excel_edit', { path: 'docs/new.xlsm', ops, saveAs: 'docs/new.xlsx' });
  expect(made.at(-1)).toBe('docs/new-修改版.xlsm');
});

test('a workbook that is overwritten keeps its chart', async () => {
  const { call, made, root } = await project();
  await call('excel_create', { path: 'docs/list', sheets });
  const file = join(root, 'docs/list.xlsx');
  const chart = ['xl/charts/chart1.xml', '<chartSpace/>'] as const;
  await writeFile(file, await writeZip([...(await readZipEntries(await readFile(file))), chart]));
  await call('excel_edit', { path: 'docs/list.xlsx', ops, overwrite: true });
  expect(made.at(-1)).toBe('docs/list.xlsx');
  expect(String((await readZipEntries(await readFile(file))).get(chart[0]))).toBe(chart[1]);
});

test('a Word file is written only when something changed, and read up to a limit', async () => {
  const { call, made } = await project();
  await call('word_create', { path: 'docs/plan', markdown: `!${'字'.repeat(59_999)}` });
  const replace = (find: string) => ({ op: 'replace', find, replace: '!!' });
  const edit = (...finds: string[]) => call('word_edit', { path: 'docs/plan.docx', ops: finds.map(replace) });
  await expect(edit('a', 'b')).rejects.toThrow('没有改动;没找到:a | b');
  expect(made).toHaveLength(1);
  expect(await edit('!', 'b')).toContain('改了 1 处;没找到:b。');
  expect(await Promise.all(made.map((path) => call('read_document', { path })))).toEqual([
    `[docx]\n!${'字'.repeat(59_999)}`,
    `[docx,已截取前 60000 字]\n!!${'字'.repeat(59_998)}`,
  ]);
});

test.each([
  [
    'excel_create',
    { path: 'a', sheets: [{ ...sheets[0], pictures: [{ at: 'E2' }] }] },
    'E2 的图片需要 image 或 chart',
  ],
  ['excel_create', { path: '名'.repeat(32), sheets }, '文件名太长'],
  ['ppt_create', { path: 'a', slides: [{ title: '', image: 'gone.png' }] }, 'File not found: gone.png'],
  ['read_document', { path: '.' }, 'Unsupported file type "(none)"'],
])('%s fails and writes nothing', async (name, input, message) => {
  const { call, root } = await project();
  await expect(call(name, input)).rejects.toThrow(message);
  expect(await readdir(root)).toEqual([]);
});

test('a stopped turn writes nothing', async () => {
  const { call, root } = await project();
  await expect(call('excel_create', { path: 'a', sheets }, AbortSignal.abort())).rejects.toThrow('aborted');
  expect(await readdir(root)).toEqual([]);
});
