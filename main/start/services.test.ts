import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { collectFiles } from '../../common/files/walk-files.ts';
import { createApplication } from '../../desktop/application/create-application.ts';
import { createDesktop } from '../../desktop/system/create-desktop.ts';
import { createWindows } from '../../desktop/windows/create-windows.ts';
import { bridgeMembers } from '../../shared/bridge/index.ts';
import { startServices } from './services.ts';

test('every operation has its handler before there is a window', async () => {
  const userData = await mkdtemp(join(tmpdir(), 'tova-services-'));
  onTestFinished(() => rm(userData, { recursive: true, force: true, maxRetries: 10 }));
  vi.stubEnv('VELMORA_PROJECTS_ROOT', join(userData, 'projects'));
  // Nothing that is put off for later may begin.
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval'], shouldAdvanceTime: false });
  onTestFinished(() => void vi.useRealTimers());
  const application = createApplication({ name: 'Tova', version: '1.0.0', packaged: false, userData });
  const windows = createWindows({ profiles: join(userData, 'browser'), languages: ['en'] });
  const desktop = createDesktop({ name: 'Tova', windows });
  const shell = {
    application,
    windows,
    desktop,
    cloudUrl: 'http://127.0.0.1:1',
    stores: {},
  };
  expect((await startServices(shell)).registry.missing()).toEqual([]);
});

test('every event has a sender', async () => {
  const main = join(import.meta.dirname, '..');
  const files = await collectFiles(main);
  const product = files.filter((file) => !/\.(test|fixture|bench)\.ts$/.test(file));
  const code = (await Promise.all(product.map((file) => readFile(join(main, file), 'utf8')))).join('\n');
  const events = Object.entries(bridgeMembers).flatMap(([name, { kind }]) => (kind === 'event' ? name : []));
  expect(events.filter((name) => !new RegExp(`push\\(\\s*\\w+\\.${name}\\b`).test(code))).toEqual([]);
});
