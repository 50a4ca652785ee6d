import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { testFolder } from '../../../account/session.fixture.ts';
import { rushingClock, stoppedClock } from '../clock.fixture.ts';
import { type TestflightNeeds, TestflightWatcher } from './testflight-watcher.ts';

async function makeNeeds(more: Partial<TestflightNeeds> = {}) {
  const userDataDir = await testFolder();
  const needs: TestflightNeeds = {
    userDataDir,
    log() {},
    status: async () => 'ready',
    allowed: async () => true,
    existing: async () => false,
    ...more,
    submit: vi.fn(more.submit ?? (async () => {})),
  };
  const file = join(userDataDir, 'tf-uploads.json');
  return { needs, file, queue: async () => JSON.parse(await readFile(file, 'utf8')) };
}

const offline = () => Promise.reject(new Error('offline'));
const trueFrom = (call: number) => async () => --call <= 0;

test.each<[string, Partial<TestflightNeeds>, boolean, string, number]>([
  ['is ready', {}, false, 'uploaded', 1],
  ['fails', { status: async () => 'failed' }, false, 'skipped', 0],
  ['never ends', { status: offline }, false, 'skipped', 0],
  ['lacks its review information', { allowed: async () => false }, false, 'skipped', 0],
  ['has unreadable review information', { allowed: offline }, false, 'uploaded', 1],
  ['the cloud submits just in time', { existing: trueFrom(6) }, true, 'uploaded', 0],
  ['the cloud forgets', {}, true, 'uploaded', 1],
  [
    'is submitted although the answer is lost',
    { submit: offline, existing: trueFrom(2) },
    false,
    'uploaded',
    1,
  ],
  ['is refused', { submit: offline }, false, 'failed', 1],
])('a build that %s', async (_name, more, cloud, outcome, submits) => {
  const { needs, queue } = await makeNeeds(more);
  const clock = rushingClock();
  const watcher = new TestflightWatcher(needs, clock);
  expect(await watcher.watch('p', 'b', undefined, cloud)).toBe(outcome);
  expect(needs.submit).toHaveBeenCalledTimes(submits);
  expect(await queue()).toEqual({});
  expect(watcher.has('p')).toBe(outcome === 'uploaded');
  await clock.sleep(60_000);
  expect(watcher.has('p')).toBe(false);
});

test.each([
  ['b', 'skipped'],
  ['another', 'uploaded'],
])('submitting the build %s by hand while its status is asked for', async (buildId, outcome) => {
  const { needs } = await makeNeeds({ status: () => watcher.cancel('p', buildId).then(() => 'ready') });
  const watcher: TestflightWatcher = new TestflightWatcher(needs, rushingClock());
  expect(await watcher.watch('p', 'b')).toBe(outcome);
});

test('a restart takes up what waits, unless it is too old', async () => {
  const { needs, file } = await makeNeeds();
  const at = Date.now();
  const stale = { buildId: 'b0', at: at - 7 * 3_600_000 };
  await writeFile(file, JSON.stringify({ stale, broken: 7, waiting: { buildId: 'b1', at, cloud: true } }));
  const watcher = new TestflightWatcher(needs, stoppedClock(at));
  expect(await watcher.resume()).toBe(1);
  expect(watcher.has('stale')).toBe(false);
  expect(watcher.viaCloud('waiting')).toBe(true);
  await watcher.cancel('waiting');
  expect(watcher.has('waiting')).toBe(false);
});

test('a restart during the hand-off does not repeat it, so the watcher says when to wait with one', async () => {
  const begun = Promise.withResolvers<void>();
  const { needs } = await makeNeeds({ submit: () => new Promise(() => begun.resolve()) });
  const watcher = new TestflightWatcher(needs, rushingClock());
  void watcher.watch('p', 'b');
  expect(watcher.sending).toBe(false);
  await begun.promise;
  expect(watcher.sending).toBe(true);
  expect(await new TestflightWatcher(needs, rushingClock()).resume()).toBe(0);
});
