import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import { expoApp } from '../../main/publishing/board/board.fixture.ts';
import { bridgeOf, signIn } from '../support/agent.ts';
import { startTova } from '../support/start-tova.ts';

const minute = 60_000;
const seldom = { interval: 500 };

test('builds reach TestFlight and Google Play once across a crash, and tasks from the cloud are done', async () => {
  const before = await startTova();
  const { computer } = before;
  let bridge = bridgeOf(before.page);
  await signIn(before);
  await before.cloud.settings({ buildMs: 10 * minute });
  const path = await writeFiles(join(computer.home, 'tide'), expoApp());
  const { token } = await bridge.publishPrepare({ origin: 'folder', path });
  const { id } = await bridge.publishCreate({
    token,
    name: 'Tide',
    appRoot: '.',
    targets: ['android', 'ios'],
  });
  await bridge.publishGenerateKey(id, false);

  expect(await bridge.publishBuild(id, 'ios')).toMatchObject({ ok: true });
  const { draft, revision } = await bridge.releaseWorkflow(id);
  await bridge.saveReleaseDraft(
    id,
    { ...draft, content: { ...draft.content, reviewConfirmed: true } },
    revision,
  );
  expect(await bridge.submitStart(id, undefined, 'internal')).toHaveProperty('building');
  await before.crash();
  await expect.poll(() => computer.running(), seldom).toEqual([]);

  const tova = await startTova({ computer });
  bridge = bridgeOf(tova.page);
  await signIn(tova);
  expect(await bridge.submitPending(id, 'android')).toMatchObject({ track: 'internal' });
  const app_id = (await bridge.cloudAppGet(id))?.app.id ?? '';
  await tova.cloud.queueTask({ app_id, kind: 'preflight_check' });
  await tova.cloud.queueTask({ app_id, kind: 'build', platform: 'ios' });
  await expect.poll(async () => (await bridge.publishBoard(id)).tfCloudUpload, seldom).toBe(true);
  await tova.cloud.forward(11 * minute);

  const waiting = (name: string) => () => readFile(join(computer.userData, name), 'utf8');
  await expect.poll(waiting('tf-uploads.json'), seldom).toBe('{}');
  await expect.poll(waiting('auto-submits.json'), seldom).toBe('{}');
  await expect
    .poll(async () => (await tova.cloud.tasks()).map((task) => task.report), seldom)
    .toMatchObject([{ result: { problems: expect.any(Array) } }, { build_id: expect.any(String) }]);
  await tova.cloud.forward(minute);

  const submissions = await bridge.submitList(id);
  expect(submissions.toSorted((a, b) => a.track.localeCompare(b.track))).toMatchObject([
    { track: 'internal', status: 'done' },
    { track: 'testflight', status: 'done', testflight: { stage: 'ready' } },
  ]);
  expect(await bridge.tfTestersAdd(id, 'omar@example.com')).toMatchObject({ mailed: 1 });
  expect(await bridge.remoteActivity(id)).toMatchObject([{ state: 'ok' }, { state: 'ok' }]);
});
