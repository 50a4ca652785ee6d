import { execFile } from 'node:child_process';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { transformWithOxc } from 'vite';
import { afterEach, expect, test } from 'vitest';
import { collectFiles } from '../../../common/files/walk-files.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { appText } from '../../settings/language.ts';
import { makeProjects, writeFiles } from '../projects.fixture.ts';

const run = promisify(execFile);
const gitIn = async (dir: string, ...args: string[]) => (await run('git', args, { cwd: dir })).stdout.trim();

let made: Awaited<ReturnType<typeof makeProjects>>;
afterEach(() => made.git.stop());

/** Every file of the project that still has a placeholder or can't be read as code any more. */
async function faultyFiles({ dir }: ProjectRecord): Promise<string[]> {
  const faulty: string[] = [];
  for (const path of await collectFiles(dir, { ignoreDirs: new Set(['.git', 'kits']) })) {
    const text = await readFile(join(dir, path), 'utf8');
    try {
      if (/__(APP|IOS|ANDROID)_[A-Z_]+__/.test(text)) faulty.push(path);
      else if (path.endsWith('.json')) JSON.parse(text);
      else if (/\.[jt]sx?$/.test(path)) await transformWithOxc(text, join(dir, path), { jsx: 'preserve' });
    } catch (error) {
      faulty.push(`${path}: ${error}`);
    }
  }
  return faulty;
}

test('two websites of one name get folders of their own, each with its first version', async () => {
  made = await makeProjects();
  const stages: string[] = [];
  const create = () =>
    made.projects.create('你好 World', 'web', ['pc'], () => {}, { onStage: (stage) => stages.push(stage) });
  const [first, second] = await Promise.all([create(), create()]);
  expect([first.slug, second.slug].sort()).toEqual(['nihao-world', 'nihao-world-2']);
  expect((await made.projects.list()).map((record) => record.id).sort()).toEqual(
    [first.id, second.id].sort(),
  );
  expect(stages.filter((stage) => stage === 'install')).toHaveLength(2);
  expect(await faultyFiles(first)).toEqual([]);
  expect(await gitIn(first.dir, 'log', '--format=%s')).toBe('init from template');
  expect(await gitIn(first.dir, 'status', '--porcelain')).toBe('');

  const third = await made.projects.create('Third', 'game', [], () => {});
  expect((await made.projects.list())[0]).toEqual(third);
  expect(third).toMatchObject({
    targets: ['h5', 'pc'],
    languages: ['id', 'en', 'zh'],
    defaultLanguage: 'id',
  });
  expect(await faultyFiles(third)).toEqual([]);
});

test('a name with every sign of code stays a name', async () => {
  made = await makeProjects();
  const name = `Mom's "Shop" <1> \${x} {y} \\ & __APP_SLUG__`;
  const website = await made.projects.create(name, 'web', ['pc'], () => {});
  const app = await made.projects.create(name, 'app', [], () => {});
  expect(
    [...(await faultyFiles(website)), ...(await faultyFiles(app))].filter((fault) => fault.includes(':')),
  ).toEqual([]);
  const dictionaries = await readFile(join(website.dir, 'src/i18n/dictionaries.ts'), 'utf8');
  expect(dictionaries).toContain(`"app.title": ${JSON.stringify(name)},`);
  const { expo } = JSON.parse(await readFile(join(app.dir, 'app.json'), 'utf8'));
  expect(expo.name).toBe(name);
  expect(expo.android.package).toMatch(/^[a-z]+(\.[a-z][a-z0-9_]*)+$/);
});

test('what fails leaves nothing behind', async () => {
  made = await makeProjects('console.error("no network"); process.exit(1)');
  const { projects } = made;
  const install = projects.create('Shop', 'web', ['pc'], () => {});
  await expect(install).rejects.toMatchObject({
    code: 'err.installFailed',
    cause: { message: expect.stringContaining('no network') },
  });
  const blueprint = projects.create('Shop', 'web', ['pc'], () => {}, { blueprint: '../x' });
  await expect(blueprint).rejects.toThrow('invalid blueprint id');
  await expect(projects.create('Shop', 'web', [], () => {})).rejects.toThrow();
  // A source that is none is told before any install.
  const importFrom = { type: 'folder', path: join(made.root, 'gone') } as const;
  await expect(projects.create('Shop', 'app', [], () => {}, { importFrom })).rejects.toThrow(
    appText('import.notDirectory'),
  );
  expect(await readdir(projects.root, { recursive: true })).toEqual(['.making']);
});

test('an app made from a website belongs to its product', async () => {
  made = await makeProjects();
  const { projects } = made;
  const website = await projects.create('Shop', 'web', ['pc'], () => {});
  await writeFiles(website.dir, { '.env.local': 'KEY=secret', '.velmora/chat.json': '{}' });
  const app = await projects.create('Shop', 'app', [], () => {}, {
    productId: website.id,
    fromWeb: { siteUrl: 'https://shop.example', strategy: 'shell', project: website },
  });
  expect(app.source).toMatchObject({ kind: 'web', projectId: website.id, siteUrl: 'https://shop.example' });
  const { expo } = JSON.parse(await readFile(join(app.dir, 'app.json'), 'utf8'));
  expect(expo.extra).toMatchObject({ siteUrl: 'https://shop.example', siteSourceStrategy: 'shell' });
  const copied = await collectFiles(join(app.dir, '_import/web'));
  expect(copied).toContain('src/app/page.tsx');
  expect(copied.filter((path) => /^\.(env|velmora|git\/)/.test(path))).toEqual([]);
  expect(await gitIn(app.dir, 'ls-files', '_import', '.velmora')).toBe('');

  // Another computer gets the folder, not the list.
  const { productId, source, ...bare } = app;
  await writeFiles(projects.root, { 'index.json': JSON.stringify([bare]) });
  expect(await projects.get(app.id)).toMatchObject({ productId: website.id, source });
});

test('imported code arrives without its secrets in git', async () => {
  made = await makeProjects();
  const key = `sk_live_${'a1B2'.repeat(6)}`;
  const source = await writeFiles(join(made.root, 'old'), {
    'package.json': '{"dependencies":{"vite":"1","vue":"3"}}',
    'src/pages/home.vue': `const a = 1; const stripeKey = "${key}";`,
    'src/pages/cart.vue': `const stripeKey = '${key.replace('a1B2', 'zzzz')}';`,
    '.env': 'API_URL="https://api.example" # old\nNOTE=two words',
    'node_modules/vue/index.js': '',
  });
  const lines: string[] = [];
  const record = await made.projects.create('Old shop', 'web', ['pc'], (line) => lines.push(line), {
    importFrom: { type: 'folder', path: source },
  });
  expect(record.source).toMatchObject({
    kind: 'code',
    framework: 'vite-vue',
    files: 3,
    secrets: 2,
    envKeys: ['API_URL', 'NOTE', 'STRIPE_KEY', 'STRIPE_KEY_2'],
    skipped: ['.env', 'node_modules/'],
  });
  const report = await readFile(join(record.dir, '_import/IMPORT.md'), 'utf8');
  expect(report).toContain('- src/pages/home.vue:1 Stripe key(sk_l…B2)→ STRIPE_KEY');
  expect(report).not.toContain(key);
  expect(await gitIn(record.dir, 'grep', '-l', key).catch(() => 'nowhere')).toBe('nowhere');
  expect(await gitIn(record.dir, 'ls-files', '_import', '.env.local')).toBe('');
});
