import { cp, mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { writeFiles } from '../../projects/projects.fixture.ts';
import { readAppJson } from '../../projects/records/app-json.ts';
import { patchAnalyticsChannel } from './analytics-channel.ts';
import { readAndroidPackage, writeAndroidPackage, writeAppVersion } from './app-identity.ts';
import { blockAndroidPermissions, blockMediaPermissions, disableTabletSupport } from './config-fixes.ts';
import { planVersionBump } from './version-bump.ts';

const folderWith = async (files: Record<string, string>) =>
  writeFiles(await mkdtemp(join(tmpdir(), 'tova-config-')), files);

test.each([
  ['1.2.3', '1.2.3', '1.2.4', true],
  ['1', '1', '1.0.1', true],
  ['2.1.0-beta', '2.1.0-beta', '2.1.0-beta', true],
  ['1.0.0', '0.9.0', '1.0.0', false],
  [null, null, null, false],
])('version %s after a store build of %s', (current, last, next, willBump) => {
  expect(planVersionBump(current, last)).toEqual({ current, next, willBump });
});

test('a permission is blocked once, under either of its names, and the indentation stays', async () => {
  const text = (android: object) => `${JSON.stringify({ expo: { android } }, null, 4)}\n`;
  const dir = await folderWith({
    'app.json': text({ permissions: ['android.permission.CAMERA', 'RECORD_AUDIO'] }),
  });
  expect(await blockAndroidPermissions(dir, ['camera', 'AB', 'android.permission.x'])).toBe(false);
  await blockAndroidPermissions(dir, ['CAMERA']);
  await blockAndroidPermissions(dir, ['android.permission.CAMERA']);
  expect(await readFile(join(dir, 'app.json'), 'utf8')).toBe(
    text({ permissions: ['RECORD_AUDIO'], blockedPermissions: ['android.permission.CAMERA'] }),
  );
});

test('edits at the same time all arrive, beside settings that stand at the top', async () => {
  const dir = await folderWith({ 'app.json': '{"name":"Tide"}' });
  await Promise.all([
    writeAppVersion(dir, '2.0.0'),
    writeAndroidPackage(dir, 'a.b'),
    disableTabletSupport(dir),
  ]);
  expect(await readAppJson(dir)).toMatchObject({
    name: 'Tide',
    version: '2.0.0',
    ios: { supportsTablet: false },
  });
  expect(await readAndroidPackage(dir)).toBe('a.b');
});

test('a broken file stays as it is, a missing one is not made', async () => {
  const [broken, empty] = [await folderWith({ 'app.json': '{"expo":' }), await folderWith({})];
  expect(await readAndroidPackage(broken)).toBeNull();
  await expect(blockMediaPermissions(broken)).rejects.toThrow(SyntaxError);
  expect(await readFile(join(broken, 'app.json'), 'utf8')).toBe('{"expo":');
  expect(await blockMediaPermissions(empty)).toBe(false);
  await expect(writeAppVersion(empty, '1')).rejects.toThrow('app.json');
});

test('the analytics of an older template get their channel once', async () => {
  const dir = await folderWith({ 'lib/analytics.ts': 'const mine = {\n};' });
  expect(await patchAnalyticsChannel(dir)).toBe(false);
  const path = join(dir, 'lib/analytics.ts');
  const template = join(import.meta.dirname, '../../../packages/templates/mobile-expo/lib/analytics.ts');
  await cp(template, path);
  expect(await patchAnalyticsChannel(dir), 'a build leaves no change in a new project').toBe(false);
  const older = (await readFile(template, 'utf8')).replace(/ {2}\/\/ A build.*\n.*TOVA_CHANNEL.*\n/, '');
  await writeFile(path, older);
  expect([await patchAnalyticsChannel(dir), await patchAnalyticsChannel(dir)]).toEqual([true, false]);
  expect(await readFile(path, 'utf8')).toMatch(/"desktop",\n {2}\/\/.*\n {2}channel: .* \?\? null,\n\};/);
});
