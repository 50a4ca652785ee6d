import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { quietRegistry } from '../../operations/registry.fixture.ts';
import { makeProjects, writeFiles } from '../../projects/projects.fixture.ts';
import { registerOversizeIpc } from './operations.ts';
import { tooBigError } from './too-big.ts';

test('what is chosen to stay here is no edit from outside, and leaves those of the person to be told', async () => {
  const { git, root } = await makeProjects();
  onTestFinished(() => git.stop());
  const dir = await writeFiles(join(root, 'shop'), { 'index.html': 'Home' });
  await git.initRepo(dir);
  await git.saveAll(dir, 'first');
  const project: ProjectRecord = {
    ...{ id: 'shop', name: 'Shop', slug: 'shop', kind: 'web', template: 'external' },
    ...{ dir, createdAt: '', updatedAt: '' },
  };
  const registry = quietRegistry();
  registerOversizeIpc({
    handle: registry.registerHandler,
    git,
    get: async () => project,
    saving: (_project, change) => git.commitOwnChange(dir, 'ours', change),
    touched: () => {},
  });
  const call = (member: string, ...params: unknown[]) =>
    registry.answer(member, params, { closed: true, push: () => {} });
  const list = () => readFile(join(dir, '.tovaignore'), 'utf8');

  await writeFiles(dir, { 'film.mp4': 'x'.repeat(600_000) });
  await tooBigError('sync.tooBig', project, [], 600_000, 1000);
  await call('oversizeExclude', 'shop', ['film.mp4']);
  expect(await list()).toContain('film.mp4');
  expect(await git.commitExternalEdits(dir)).toMatchObject({ files: ['film.mp4'] });

  await call('oversizeRestore', 'shop', ['film.mp4']);
  expect(await list()).not.toContain('film.mp4');
  expect(await git.commitExternalEdits(dir)).toBeNull();
});
