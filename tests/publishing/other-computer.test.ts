import { mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import { expoApp } from '../../main/publishing/board/board.fixture.ts';
import { startMainProcess } from '../support/start-main-process.ts';

const { cloud, control } = await startTestCloud();

test('an app in TestFlight keeps its Bundle ID on a computer that never built it', async () => {
  await control.settings({ buildMs: 0, submissionMs: 0 });
  const home = await startMainProcess(cloud.url, control);
  await home.signIn('nina@example.com');
  const path = await writeFiles(await mkdtemp(join(home.projects, '..', 'code-')), expoApp());
  const { token } = await home.bridge.publishPrepare({ origin: 'folder', path });
  const request = { token, name: 'Tide', appRoot: '.', targets: ['android' as const, 'ios' as const] };
  const { id } = await home.bridge.publishCreate(request);
  const build = await home.bridge.buildStart(id, 'ios', 'production');
  await home.bridge.submitStart(id, build.id, 'testflight');
  // Only what the agent has worked on is copied.
  await control.model({ when: { kind: 'system' }, answers: [{ text: 'Noted.' }] });
  await home.bridge.chatSend(id, 'Remember that it is for sailors');
  await home.bridge.syncRetry(id);

  const { bridge, signIn } = await startMainProcess(cloud.url, control);
  await signIn('nina@example.com');
  const { dir } = await bridge.restoreProject(`sync:${id}`);
  const config = join(dir, 'app.json');
  await writeFile(config, (await readFile(config, 'utf8')).replaceAll('com.tide.app', 'com.surf.app'));
  const { items } = await bridge.publishCheck(id);
  expect(items.find((item) => item.id === 'ios.bundleId')).toMatchObject({ status: 'fail' });
  expect(await bridge.publishBuild(id, 'ios')).toMatchObject({ ok: false, finding: 'ios.bundleId' });
  await expect(bridge.submitStart(id, undefined, 'testflight')).rejects.toThrow('com.tide.app');
});
