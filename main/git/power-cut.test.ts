import { execFileSync } from 'node:child_process';
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, describe, expect, it } from 'vitest';
import { createGit, type Git } from './git.ts';
import { afterPowerCut, canActOutPowerCuts } from './power-cut.fixture.ts';

const opened: Git[] = [];
afterEach(async () => {
  for (const git of opened.splice(0)) await git.stop();
});

function openGit(): Git {
  const git = createGit({ noteForAgent: () => {} });
  opened.push(git);
  return git;
}

function write(dir: string, path: string, text: string): void {
  mkdirSync(dirname(join(dir, path)), { recursive: true });
  writeFileSync(join(dir, path), text);
}

const program = (dir: string, ...args: string[]) => execFileSync('git', args, { cwd: dir, encoding: 'utf8' });

interface Shop {
  git: Git;
  dir: string;
  /** The version that has the page. */
  withMenu: string;
}

/** A product that had a page `pages/menu.html` once. */
async function openShop(): Promise<Shop> {
  const git = openGit();
  const dir = mkdtempSync(join(tmpdir(), 'tova-shop-'));
  await git.initRepo(dir);
  write(dir, 'index.html', 'Shop');
  write(dir, 'pages/menu.html', 'Menu');
  const withMenu = await git.saveAll(dir, 'a menu');
  rmSync(join(dir, 'pages'), { recursive: true });
  await git.saveAll(dir, 'no menu');
  return { git, dir, withMenu };
}

const copy = {
  origin: { name: '1'.repeat(40), grownFrom: [], madeAt: '', hasNote: true },
  message: 'pulled',
};
const menu = { path: 'pages/menu.html', content: Buffer.from('Menu') };

describe.runIf(canActOutPowerCuts())('after a power cut', () => {
  it.each<[string, (shop: Shop) => Promise<unknown>]>([
    [
      'was written by a command',
      async ({ git, dir }) => {
        write(dir, menu.path, 'Menu');
        await git.saveAll(dir, 'turn');
      },
    ],
    ['came with a rollback', ({ git, dir, withMenu }) => git.rollbackTo(dir, withMenu)],
    ['came from another computer', ({ git, dir }) => git.takeCopy(dir, { files: [menu], ...copy })],
    [
      'was brought back by itself',
      async ({ git, dir, withMenu }) => {
        const from = await git.headOid(dir);
        await git.rollbackTo(dir, withMenu);
        rmSync(join(dir, 'pages'), { recursive: true });
        write(dir, '.git/velmora-pull.json', JSON.stringify({ from }));
        await git.absorbPulledFiles(dir);
      },
    ],
  ])('a page is whole that %s, and nothing passes for a change from outside', async (_road, work) => {
    const shop = await openShop();
    const found = await afterPowerCut(shop.dir, () => work(shop));
    const later = openGit();
    await later.commitExternalEdits(found);
    expect(readFileSync(join(found, menu.path), 'utf8')).toBe('Menu');
    expect(program(found, 'show', `HEAD:${menu.path}`)).toBe('Menu');
    expect(program(found, 'fsck', '--no-dangling', '--no-reflogs')).toBe('');
  });

  it('a new product has its version, its keys stay out of the next, and what is ignored by now stays in', async () => {
    const git = openGit();
    const dir = mkdtempSync(join(tmpdir(), 'tova-shop-'));
    write(dir, '.env.local', 'KEY=1');
    write(dir, 'logo.png', 'Logo');
    const found = await afterPowerCut(dir, async () => {
      await git.initRepo(dir);
      await git.saveAll(dir, 'first');
    });
    expect(await openGit().headOid(found)).toBe(await git.headOid(dir));
    write(found, '.gitignore', '*.png\n');
    await openGit().saveAll(found, 'second');
    expect(program(found, 'ls-files')).toBe('.gitignore\nlogo.png\n');
  });
});

it('a fix can begin on the branch that a power cut has left without its commit', async () => {
  const { git, dir } = await openShop();
  write(dir, '.git/refs/heads/tova/fix-icon', '');
  expect(await git.createFixBranch(dir, 'tova/fix-icon')).toBe('tova/fix-icon');
  expect(await git.listFixBranches(dir)).toEqual(['tova/fix-icon']);
});

it('the next version is saved when a power cut has emptied the folders of one that was begun', async () => {
  const { git, dir, withMenu } = await openShop();
  await git.rollbackTo(dir, withMenu);
  write(dir, 'pages/hours.html', 'Hours');
  await git.saveAll(dir, 'hours');
  rmSync(join(dir, menu.path));
  program(dir, 'add', '.');
  const tree = program(dir, 'write-tree').trim();
  for (const id of program(dir, 'rev-parse', tree, `${tree}:pages`).trim().split('\n')) {
    const object = `.git/objects/${id.slice(0, 2)}/${id.slice(2)}`;
    chmodSync(join(dir, object), 0o600);
    write(dir, object, '');
  }
  await openGit().saveAll(dir, 'next');
  expect(program(dir, 'ls-tree', '--name-only', 'HEAD', 'pages/')).toBe('pages/hours.html\n');
});
