import { mkdtemp, symlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { partText, readPackage } from '../package/read-package.ts';
import { docExportFormats, markdownTwin } from './doc-export-formats.ts';
import { exportDocument } from './export-document.ts';

const nothingIsPrinted = () => Promise.reject(new Error('printed'));
const windows = { session: nothingIsPrinted, openHiddenPage: nothingIsPrinted };

let project: string;
beforeAll(async () => {
  const folder = await mkdtemp(join(tmpdir(), 'export-'));
  project = join(folder, 'shop');
  await replaceFile(join(project, 'page.markdown'), '# Hours\n\nSaturday');
  await replaceFile(join(folder, 'private.md'), 'private');
  await symlink(join(folder, 'private.md'), join(project, 'linked.md'));
});

const sourceOf = async (path: string) => ({
  file: join(project, path),
  markdown: await markdownTwin(project, path),
});

test.each([
  ['report.MD', ['md', 'pdf', 'docx']],
  ['page.html', ['pdf', 'md', 'docx', 'html']],
  ['linked.html', ['pdf', 'html']],
  ['page.csv', ['original']],
])('the formats of %s', async (path, formats) => {
  expect(docExportFormats(await sourceOf(path))).toEqual(formats);
});

test('a page becomes Markdown or Word through its twin, and nothing that it does not offer', async () => {
  const page = await sourceOf('page.html');
  expect(await exportDocument(windows, page, 'md')).toEqual({
    name: 'page.md',
    data: Buffer.from('# Hours\n\nSaturday'),
  });
  const { name, data } = await exportDocument(windows, page, 'docx');
  expect(name).toBe('page.docx');
  expect(partText(await readPackage(Buffer.from(data), 'docx'), 'word/document.xml')).toContain('Saturday');
  await expect(exportDocument(windows, await sourceOf('linked.html'), 'md')).rejects.toThrow('BAD_FORMAT');
});
