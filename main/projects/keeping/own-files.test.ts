import { execFileSync } from 'node:child_process';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, dirname, join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { pathExists } from '../../../common/files/walk-files.ts';
import { addPendingNote, readPendingNotes, takePendingNotes } from '../../agent/context/pending-notes.ts';
import { createGit } from '../../git/git.ts';
import { bundledTools } from '../../toolchain/find-tools.ts';
import { addFolder, makeProjects, writeFiles } from '../projects.fixture.ts';
import { ProjectPrograms } from '../running/programs.ts';
import { startInProject } from '../running/start-in-project.ts';
import { keepOwnFiles, putBackAfterCrash } from './own-files.ts';

const own = { '.velmora/chat.json': '{}', '.env': 'KEY=live-river-1\n' };

async function project(files: Record<string, string> = {}) {
  const root = await mkdtemp(join(tmpdir(), 'tova-keeping-'));
  return { root, dir: await writeFiles(join(root, 'shop'), { ...own, ...files }) };
}

test('an installation whose own script sets the product up anew leaves the chat and the keys', async () => {
  const setUp =
    "fs.renameSync('.env', '.env.bak'); fs.copyFileSync('.env.example', '.env'); fs.rmSync('.velmora', { recursive: true })";
  const { root, dir } = await project({
    '.env.example': 'KEY=\nPORT=3000\n',
    'set-up.cjs': `const fs = require('node:fs'); ${setUp}`,
    'package.json': '{"scripts":{"postinstall":"node set-up.cjs"}}',
  });
  const { pnpmBin } = bundledTools(resolve('runtime'));
  const PATH = [dirname(process.execPath), process.env.PATH].join(delimiter);
  const programs = new ProjectPrograms({
    ...{ nodeBin: process.execPath, pnpmBin },
    env: () => ({ ...process.env, PATH }),
    installArgs: () => ['install', '--offline'],
    prepare: async () => {},
  });
  await programs.installDeps({ template: 'external', dir });
  expect(await readFile(join(dir, '.env'), 'utf8')).toBe('KEY=live-river-1\nPORT=3000\n');
  expect(await readdir(join(dir, '.velmora'))).toEqual(['chat.json']);
  expect(await readdir(join(root, '.kept')), 'or keys lie about').toEqual([]);
});

test.each([
  ['deletes the versions', ''],
  [
    'makes new ones',
    "fs.writeFileSync('page.txt', 'new'); git('init'); git('add', '.'); git('commit', '-m', 'first');",
  ],
])('a program that %s leaves the earlier ones, also if Tova ends meanwhile', async (_does, more) => {
  const git = createGit({ noteForAgent() {} });
  const { root, dir } = await project({ 'page.txt': 'old' });
  await git.initRepo(dir);
  const earlier = await git.saveAll(dir, 'earlier');
  const setUp = `const git = (...args) => child_process.execFileSync('git', ['-c', 'user.name=a', '-c', 'user.email=a', ...args]);
    fs.rmSync('.git', { recursive: true });${more}`;
  const run = async (code = setUp) =>
    (await startInProject(process.execPath, ['-e', code], { cwd: dir })).done;
  expect((await run()).code).toBe(0);
  expect(await git.headOid(dir)).toBe(earlier);
  await git.saveAll(dir, 'later');
  execFileSync('git', ['gc', '--quiet'], { cwd: dir });
  await run('');
  expect((await run()).code).toBe(0);
  expect(await git.commitsSince(dir, earlier)).toHaveLength(more ? 1 : 0);

  await keepOwnFiles(dir);
  execFileSync(process.execPath, ['-e', setUp], { cwd: dir });
  await putBackAfterCrash(root);
  await git.rollbackTo(dir, earlier);
  expect(await readFile(join(dir, 'page.txt'), 'utf8')).toBe('old');
  await git.stop();
});

test('of two programs at work, neither end leaves the other without a copy; what was told meanwhile is not told again', async () => {
  const git = createGit({ noteForAgent() {} });
  const { dir } = await project();
  await git.initRepo(dir);
  const version = await git.saveAll(dir, 'version');
  await addPendingNote(dir, 'The site is live.');
  const [first, second] = [await keepOwnFiles(dir), await keepOwnFiles(dir)];
  await takePendingNotes(dir);
  await rm(join(dir, '.git/objects'), { recursive: true }); // the second has begun to delete the versions
  expect(await first()).toBe(false);
  expect(await readPendingNotes(dir)).toEqual([]);
  await rm(join(dir, '.git'), { recursive: true });
  await writeFiles(dir, { '.env': '' });
  expect(await second()).toBe(true);
  expect(await readFile(join(dir, '.env'), 'utf8')).toBe(own['.env']);
  await git.rollbackTo(dir, version);
  await git.stop();
});

test('nothing comes back of a product that is deleted while it is installed', async () => {
  const { projects, git } = await makeProjects();
  const shop = await addFolder(projects, 'Shop', own);
  const end = await keepOwnFiles(shop.dir);
  await projects.remove(shop.id);
  expect(await end()).toBe(false);
  expect(await pathExists(shop.dir)).toBe(false);
  await git.stop();
});
