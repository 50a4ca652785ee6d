import { mkdir, readFile, realpath, symlink } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { temporaryFolder } from '../../../desktop/windows/testing.ts';
import { copyToUserFolder } from './copy-to-user-folder.ts';
import { editTarget } from './edit-target.ts';
import { resolveReadablePath, resolveWritablePath } from './guards.ts';
import { SeenFiles } from './seen-files.ts';
import { writeDocOutput } from './write-doc-output.ts';

const folder = await temporaryFolder();
afterAll(folder.remove);
const root = join(await realpath(folder.path), 'project');
const at = (path: string) => join(root, path);
const attached = ['.velmora/uploads/a.docx', '../attached.docx'];
const attachedEarlier = '.velmora/uploads/b.xlsx';
const context = { root, attachments: () => ['gone.docx', ...attached].map(at) };
const readable = ['.envrc', '.github/x.md', '..dots.md', attachedEarlier, ...attached];
const secret = ['.env.local', 'config/.env', '.git/config', '.velmora/chat.json', '../other/x.docx'];
for (const path of [...readable, ...secret]) await replaceFile(at(path), path);
await symlink(at('../other'), at('out'));
await symlink(at('.git'), at('history'));
await symlink(at('../other/x.docx'), at('.velmora/uploads/c.docx'));
await symlink(at('../nothing.pdf'), at('dangling.pdf'));

test('only attachments and the harmless files of the project are read', async () => {
  for (const path of readable) expect(await resolveReadablePath(context, path)).toBe(at(path));
  for (const path of [...secret, 'out/x.docx', 'history/config', '.velmora/uploads/c.docx'])
    await expect(resolveReadablePath(context, path), path).rejects.toThrow('Access denied');
  expect(await resolveReadablePath(context, '%2Egithub/%78.md')).toBe(at('.github/x.md'));
  await expect(resolveReadablePath(context, '%2Egit/config')).rejects.toThrow('Access denied');
  await expect(resolveReadablePath(context, 'no.pdf')).rejects.toThrow('File not found: no.pdf');
});

test.each([
  '.',
  '../x.pdf',
  'node_modules/x.pdf',
  '.GIT/x.pdf',
  '.velmora/x.pdf',
  'out/new/x.pdf',
  'history/x.pdf',
  'dangling.pdf',
])('nothing is written to %s', (path) =>
  expect(resolveWritablePath(context, path)).rejects.toThrow('can only write inside'),
);

test('a document gets its folders and its extension, and the chat hears of it', async () => {
  const told: string[] = [];
  const write = (path: string) =>
    writeDocOutput({ root, onFile: (file) => told.push(file) }, path, 'pdf', Buffer.from('x'), ',共 1 页');
  expect(await write('docs/new/报告')).toContain('已生成 `docs/new/报告.pdf`(1 KB),共 1 页。');
  await write('./b.PDF');
  await expect(write(at('c.pdf'))).rejects.toThrow('Use a path relative');
  expect(told).toEqual(['docs/new/报告.pdf', 'b.PDF']);
  expect(await readFile(at('docs/new/报告.pdf'), 'utf8')).toBe('x');
});

test('a document that the person saves meanwhile is replaced only once it was read', async () => {
  const turn = { ...context, seen: new SeenFiles() };
  const write = () => writeDocOutput(turn, 'menu.pdf', 'pdf', Buffer.from('x'));
  await write();
  await write();
  await replaceFile(at('menu.pdf'), 'typed by its owner');
  await expect(write()).rejects.toThrow('没有覆盖');
  await resolveReadablePath(turn, 'menu.pdf');
  await write();
});

test.each([
  ['files/plan.docx', undefined, 'files/plan-修改版.docx'],
  ['plan.docx', undefined, 'docs/plan-修改版.docx'],
  ['../plan.docx', undefined, 'docs/plan-修改版.docx'],
  ['.velmora/uploads/a.docx', undefined, 'docs/a-修改版.docx'],
  [`${'计'.repeat(31)}.docx`, undefined, `docs/${'计'.repeat(28)}-修改版.docx`],
  [`a${'计'.repeat(28)}-修改版.docx`, undefined, `docs/a${'计'.repeat(27)}-修改版2.docx`],
  ['files/plan.docx', 'new.docx', 'new.docx'],
  ['files/plan.docx', 'files/plan', 'files/plan-修改版.docx'],
])('the edited copy of %s, saved as %s, is %s', async (source, saveAs, target) => {
  expect(await editTarget(context, at(source), saveAs)).toBe(target);
});

test.each([
  ['合同 v1.2.docx', 'docs/合同 v1.2-修改版.docx'],
  ['../../a:b.docx', 'docs/ab-修改版.docx'],
])('the copy of an attachment that the person calls %s is %s', async (name, target) => {
  expect(await editTarget({ root, attachedAs: () => name }, at('.velmora/uploads/a.docx'))).toBe(target);
});

test('only a file of the project is overwritten', async () => {
  expect(await editTarget(context, at('files/plan.docx'), 'new.docx', true)).toBe('files/plan.docx');
  for (const path of ['../plan.docx', attachedEarlier])
    await expect(editTarget(context, at(path), '', true), path).rejects.toThrow('不能覆盖');
});

test('copies on the desktop replace nothing', async () => {
  await mkdir(at('../desktop'));
  const copies = await Promise.all(
    [1, 2, 3].map(() => copyToUserFolder(at('.github/x.md'), at('../desktop'))),
  );
  expect(copies.map((copy) => basename(copy)).sort()).toEqual(['x (2).md', 'x (3).md', 'x.md']);
});
