import { execFileSync } from 'node:child_process';
import {
  cpSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { sharedFiles } from '../../main/projects/templates/shared-files.ts';
import { changePath } from '../../main/toolchain/child-environment.ts';

const root = join(import.meta.dirname, '../..');
const templates = join(root, 'packages/templates');
const placeholder = /__(APP|ANDROID|IOS)_[A-Z_]+__/;

let scratch = '';
beforeAll(() => {
  scratch = mkdtempSync(join(tmpdir(), 'templates-'));
});
afterAll(() => rmSync(scratch, { recursive: true, force: true }));

const filesBelow = (path: string): string[] =>
  statSync(path).isDirectory()
    ? readdirSync(path, { recursive: true, withFileTypes: true })
        .filter((entry) => entry.isFile())
        .map((entry) => join(entry.parentPath, entry.name))
    : [path];

describe.each(['web-next', 'mobile-expo'])('%s', (name) => {
  const template = join(templates, name);

  test('what is copied into existing projects as it stands has no placeholders', () => {
    const files = sharedFiles.map((tool) => join(template, tool)).filter((path) => existsSync(path));
    const withPlaceholder = files
      .flatMap(filesBelow)
      .filter((file) => placeholder.test(readFileSync(file, 'utf8')));
    expect(files.length).toBeGreaterThanOrEqual(3);
    expect(withPlaceholder).toEqual([]);
  });

  test('a kit can be added twice and leaves alone what the project has made its own', () => {
    const project = join(scratch, name);
    cpSync(template, project, { recursive: true });
    const [kit, own] = name === 'web-next' ? ['game', 'src/game/tune.ts'] : ['webview', 'lib/i18n.tsx'];
    const add = () => execFileSync(process.execPath, ['scripts/add-kit.mjs', kit], { cwd: project });
    expect(String(add())).toMatch(name === 'web-next' ? /^src\/game\/tune\.ts$/m : /^app\/index\.tsx$/m);
    writeFileSync(join(project, own), '// mine');
    add();
    expect(readFileSync(join(project, own), 'utf8')).toBe('// mine');
  });
});

test.each(['web-next', 'mobile-expo', 'mobile-expo/server'])(
  'the lock file of %s fits its packages',
  (name) => {
    const project = join(scratch, 'lock', name);
    for (const file of ['package.json', 'pnpm-lock.yaml', 'pnpm-workspace.yaml']) {
      cpSync(join(templates, name, file), join(project, file));
    }
    const pnpm = join(root, 'node_modules/.bin/pnpm');
    const args = ['install', '--lockfile-only', '--frozen-lockfile', '--trust-lockfile', '--offline'];
    const env = changePath({ ...process.env }, { front: [join(root, 'node_modules/.bin')] });
    expect(() => execFileSync(pnpm, args, { cwd: project, env, stdio: 'pipe' })).not.toThrow();
  },
);

test('an upgraded app gets the versions that a new one has', () => {
  const read = (file: string) => JSON.parse(readFileSync(join(templates, 'mobile-expo', file), 'utf8'));
  expect(read('scripts/expo-sdk.json')).toEqual(read('package.json').dependencies);
});
