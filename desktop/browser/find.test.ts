import { chmod, mkdir, symlink, writeFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../windows/testing.ts';
import { findBrowser } from './find.ts';
import { placeForBrowser } from './profiles-folder.ts';

test('a browser is found by its setting, on PATH, then in the usual places', async () => {
  const { path: folder, remove } = await temporaryFolder();
  const program = async (...parts: string[]) => {
    const file = join(folder, ...parts);
    await mkdir(join(file, '..'), { recursive: true });
    await writeFile(file, '');
    await chmod(file, 0o755);
    return file;
  };
  const chosen = await program('own', 'browser');
  const chrome = await program('b', 'google-chrome');
  const chromium = await program('a', 'chromium');
  const onMac = await program('Applications', 'Google Chrome.app', 'Contents', 'MacOS', 'Google Chrome');
  const onWindows = await program('Programs', 'Microsoft', 'Edge', 'Application', 'msedge.exe');
  const PATH = [join(folder, 'b'), join(folder, 'a')].join(delimiter);

  expect(findBrowser({ CHROMIUM_PATH: chosen, PATH }, 'linux')).toBe(chosen);
  // A wrong setting is an error to be told, not to be worked around.
  expect(findBrowser({ CHROMIUM_PATH: join(folder, 'none'), PATH }, 'linux')).toBeUndefined();
  expect(findBrowser({ PATH }, 'linux')).toBe(chrome);
  expect(findBrowser({ PATH: join(folder, 'a') }, 'linux')).toBe(chromium);
  expect(findBrowser({ HOME: folder }, 'darwin')).toBe(onMac);
  expect(findBrowser({ PROGRAMFILES: join(folder, 'Programs') }, 'win32')).toBe(onWindows);
  await remove();
});

test('a browser from a snap keeps its profiles where it may write', async () => {
  const { path: folder, remove } = await temporaryFolder();
  const [snap, chromium] = [join(folder, 'snap'), join(folder, 'chromium')];
  await writeFile(snap, '');
  await symlink(snap, chromium);
  const usual = '/home/a/.config/Tova';
  expect(placeForBrowser(usual, chromium, '/home/a')).toBe(`/home/a/snap/chromium/common${usual}`);
  expect(placeForBrowser(usual, process.execPath, '/home/a')).toBe(usual);
  await remove();
});
