import { symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { folderWith } from '../agent/tools/tools.fixture.ts';
import { quietRegistry } from '../operations/registry.fixture.ts';
import { registerFileOperations } from './operations.ts';

test.each([
  ['docs/价目表.DOCX', 'opened'],
  ['all.zip', 'opened'],
  ['report.pdf.desktop', 'revealed'],
  ['setup.js', 'revealed'],
  ['start', 'revealed'],
  ['link.pdf', 'revealed'],
])('asked to open %s, it is %s', async (path, outcome) => {
  const dir = await folderWith({ 'run.command': '', ...(path !== 'link.pdf' && { [path]: '' }) });
  await symlink('run.command', join(dir, 'link.pdf'));
  const done: string[] = [];
  const registry = quietRegistry();
  const [id, name, slug, createdAt, updatedAt] = ['shop', 'Shop', 'shop', '', ''];
  registerFileOperations({
    handle: registry.registerHandler,
    findProject: async () => ({
      id,
      name,
      slug,
      kind: 'web',
      template: 'web-next',
      dir,
      createdAt,
      updatedAt,
    }),
    desktop: {
      async openPath() {
        done.push('opened');
        return '';
      },
      reveal: async () => void done.push('revealed'),
      clipboard: { writeFile: async () => {} },
    },
  });
  await registry.answer('projectFileAction', [id, path, 'open'], { closed: true, push: () => {} });
  expect(done).toEqual([outcome]);
});
