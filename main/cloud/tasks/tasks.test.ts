/*
 * Runs the poller and the task runners against a test cloud, from a queued task to the report that
 * the cloud received. Each poller test opens its own app and poller, while the cloud itself is
 * shared by the whole file. Sign-in and the clock are plain values that a test changes, and the
 * timer is not started: rounds happen only when a test calls `tick`. The last test needs no cloud
 * and checks the summary of a check alone.
 */
import sharp from 'sharp';
import { expect, test, vi } from 'vitest';
import { appInCloud } from '../../../dev/cloud/builds/app.fixture.ts';
import { startTestCloud } from '../../../dev/cloud/control/test-cloud.fixture.ts';
import type { StoreShotsResult } from '../../../shared/bridge/areas/release/play-store.ts';
import type { CheckItem } from '../../../shared/records/publishing/publish-board.ts';
import { signedInClient } from '../client.fixture.ts';
import { type LocalTaskNeeds, runLocalTask } from './local-task.ts';
import { type RemoteBuildNeeds, runCloudBuildTask } from './remote-build.ts';
import { summarizeCheck } from './summarize-check.ts';
import { cloudTaskTimings, createTaskPoller } from './task-poller.ts';

const { cloud, control } = await startTestCloud();
const claims = '/api/desktop/mcp-builds';

/**
 * By default iOS builds succeed with a real build in the test cloud, Android builds fail for want
 * of a keystore, and checks reject with 2000 characters. A test replaces single functions through
 * `more`, which is spread last.
 */
async function openPoller(more: Partial<RemoteBuildNeeds & LocalTaskNeeds> = {}) {
  const app = await appInCloud(cloud.url);
  const client = signedInClient(cloud.url, app.tokens.access_token);
  // The poller reads these through closures at every tick, so a change made after it was created
  // takes effect.
  const outside = { signedIn: true, now: 0, events: [] as string[] };
  const needs: RemoteBuildNeeds & LocalTaskNeeds = {
    findProjectByCloudApp: async (appId) => (appId === app.id ? 'tide' : undefined),
    build: async (_id, platform) =>
      platform === 'ios'
        ? { ok: true, build: await app.build({ platform }) }
        : { ok: false, code: 'android_keystore_missing', message: '' },
    // Only end events have `ok`, so a start is noted as "ios start" and an end as "ios true" or
    // "ios false".
    notify: (event) => outside.events.push(`${event.target} ${'ok' in event ? event.ok : event.phase}`),
    check: () => Promise.reject(new Error('x'.repeat(2000))),
    captureShots: async () => ({ shots: [], skipped: 0 }),
    uploadShot: async (_id, shot) => (await client.releaseScreenshot(app.id, shot)).asset,
    ...more,
  };
  const poller = createTaskPoller({
    cloud: client,
    signedIn: () => outside.signedIn,
    now: () => outside.now,
    log() {},
    runBuild: (task) => runCloudBuildTask(needs, task),
    runLocal: (task) => runLocalTask(needs, task),
  });
  return { app, poller, outside };
}

/**
 * Local tasks run on after `tick` has returned, so a report has to be waited for rather than read
 * at once.
 */
const reportOf = ({ id }: { id: string }) =>
  vi.waitUntil(async () => (await control.tasks()).find((task) => task.id === id)?.report, 60_000);

test('every task is taken once and answered, also after a report was lost', async () => {
  const { app, poller, outside } = await openPoller();
  const elsewhere = await appInCloud(cloud.url);
  const lost = await control.queueTask({ app_id: app.id, kind: 'build', platform: 'android' });
  const tasks = [
    await control.queueTask({ app_id: app.id, kind: 'build', platform: 'ios' }),
    await control.queueTask({ app_id: elsewhere.id, kind: 'build', platform: 'ios' }),
    await control.queueTask({ app_id: app.id, kind: 'preflight_check' }),
    await control.queueTask({ app_id: app.id, kind: 'dance' }),
  ];
  // The first build's report is refused. The poller logs that and must still go on to the tasks
  // behind it.
  await control.answer({ path: `${claims}/${lost.id}`, status: 500 });

  // The first call marks itself as running before it waits for anything, so the second finds a
  // round under way and answers 0. The 5 are all the queued tasks, the lost one included.
  expect(await Promise.all([poller.tick(), poller.tick()])).toEqual([5, 0]);
  expect(await Promise.all(tasks.map(reportOf))).toEqual([
    { build_id: expect.any(String) },
    { fallback: expect.any(String) },
    { error: 'x'.repeat(900) },
    { error: expect.stringContaining('(dance)') },
  ]);
  // Builds do not overlap, so Android ends before iOS starts. The app from elsewhere matches no
  // project and is answered before any event.
  expect(outside.events).toEqual(['android start', 'android false', 'ios start', 'ios true']);
  // The task whose report was lost is not handed out again.
  expect(await poller.tick()).toBe(0);
});

test('the cloud is left alone while nobody is signed in and while its queue is off', async () => {
  const { poller, outside } = await openPoller();
  // An answer that makes no sense fails the round but starts no quiet time, so the very next tick
  // asks again. Only the second answer, with `enabled: false`, makes the poller wait.
  await control.answer({ path: claims, status: 200, body: { nonsense: true } });
  await control.answer({ path: claims, status: 200, body: { enabled: false } });
  const askedAfter = async (change: Partial<typeof outside>) => {
    Object.assign(outside, change);
    await poller.tick();
    return (await control.requests(claims)).length;
  };
  expect(await askedAfter({ signedIn: false })).toBe(0);
  expect(await askedAfter({ signedIn: true })).toBe(1);
  expect(await askedAfter({})).toBe(2);
  // The queue was found off at time 0, so the quiet lasts until 1,800,000 ms: one millisecond
  // earlier nothing is asked, and at that very moment the cloud is called again.
  expect(await askedAfter({ now: cloudTaskTimings.quietMs - 1 })).toBe(2);
  expect(await askedAfter({ now: cloudTaskTimings.quietMs })).toBe(3);
});

/**
 * A real picture, because the task decodes it with sharp before the upload.
 */
const png = await sharp({ create: { width: 9, height: 16, channels: 4, background: 'teal' } })
  .png()
  .toBuffer();
const shot = { path: '/', dataUrl: `data:image/png;base64,${png.toString('base64')}` };

test.each<[StoreShotsResult, object]>([
  [
    { shots: [shot], skipped: 1, why: ['blank'] },
    { result: { shots: [expect.stringMatching(/^asset:/)], skipped: 1, skippedWhy: ['blank'] } },
  ],
  [{ shots: [], skipped: 2, why: ['blank', 'crash'] }, { error: '一张都没截到:blank;crash' }],
  [{ shots: [], skipped: 0, nativeOnly: true }, { error: expect.stringContaining('只有原生版') }],
])('store pictures %#', async (taken, report) => {
  const { app, poller } = await openPoller({ captureShots: async () => taken });
  const task = await control.queueTask({ app_id: app.id, kind: 'store_shots', payload: { max: 2 } });
  await poller.tick();
  expect(await reportOf(task)).toEqual(report);
});

test('a task counts as work until its result is reported', async () => {
  const taken = Promise.withResolvers<StoreShotsResult>();
  const { app, poller } = await openPoller({ captureShots: () => taken.promise });
  const task = await control.queueTask({ app_id: app.id, kind: 'store_shots' });
  // The round is over here although the capture is still pending, since local tasks are not
  // awaited.
  await poller.tick();
  expect(poller.working()).toBe(true);
  taken.resolve({ shots: [], skipped: 0 });
  await reportOf(task);
  // The count drops only after the poller has its answer to the report, which can be a little
  // later than the cloud shows the report.
  await expect.poll(poller.working).toBe(false);
});

test('a long check is cut to twenty problems, and waived ones are none', () => {
  const item: CheckItem = { id: 'a', target: 'ios', severity: 'warn', status: 'fail', title: '', detail: '' };
  // Besides the waived and the passed item, this leaves 25 failures: one that blocks and 24
  // warnings.
  const items: CheckItem[] = [
    { ...item, waived: true },
    { ...item, status: 'pass' },
    { ...item, severity: 'block' },
    ...Array(24).fill(item),
  ];
  const summary = summarizeCheck({ at: '', items });
  expect(summary).toMatchObject({ passed: 1, mustFix: 1, shouldFix: 24 });
  expect(summary.problems).toHaveLength(20);
});
