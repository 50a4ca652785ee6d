import { existsSync } from 'node:fs';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { quietRegistry } from '../operations/registry.fixture.ts';
import { type BehaviorBatch, BehaviorTracker } from './behavior-tracker.ts';
import { ErrorReporter } from './error-reporter.ts';
import { sanitizeEventProps } from './event-props.ts';
import { registerTelemetryOperations } from './operations.ts';

let userData: string;
beforeEach(async () => {
  userData = await mkdtemp(join(tmpdir(), 'tova-events-'));
  onTestFinished(() => rm(userData, { recursive: true }));
});

const queueFile = () => join(userData, 'behavior-queue.json');

/** Takes batches until `online` is false; `sent` holds the names of their events. */
function start(online = true) {
  const cloud = { online, sent: [] as string[][], devices: new Set<string>() };
  const send = vi.fn(async ({ events, device }: BehaviorBatch) => {
    if (cloud.online) cloud.sent.push(events.map(({ name }) => name));
    cloud.devices.add(device);
    return cloud.online;
  });
  return { cloud, send, tracker: new BehaviorTracker({ userData, version: '1.2.3', send }) };
}

async function trackMany(tracker: BehaviorTracker, names: string[]) {
  for (const name of names) tracker.track(name);
  await tracker.load();
}
const numbered = (count: number, from = 1) => Array.from({ length: count }, (_, index) => `e${from + index}`);

test('events outlive a quit without the cloud and arrive once, before newer ones', async () => {
  const before = start(false);
  await trackMany(before.tracker, numbered(700));
  await before.tracker.flushAll();
  expect(before.tracker.pending()).toBe(500);
  before.tracker.persistSync();

  const after = start();
  await trackMany(after.tracker, ['app.open']);
  expect(existsSync(queueFile())).toBe(false);
  await after.tracker.flushAll();
  expect(after.cloud.sent.flat()).toEqual([...numbered(499, 202), 'app.open']);
  expect(after.cloud.devices).toEqual(before.cloud.devices);
  expect(after.tracker.pending()).toBe(0);
});

test('what is still delivered after the queue was written does not go again', async () => {
  const { tracker } = start();
  await trackMany(tracker, ['app.open']);
  tracker.persistSync();
  expect(existsSync(queueFile())).toBe(true);
  await tracker.flush();
  expect(existsSync(queueFile())).toBe(false);
});

test('a failed batch keeps its events and those behind it', async () => {
  const events = numbered(230).map((name) => ({ name, at: '2026-01-01T00:00:00.000Z' }));
  const spoilt = [{ name: 'No', at: 'x' }, { name: 'ok' }, null, 7];
  await writeFile(queueFile(), JSON.stringify([...spoilt, ...events]));
  const { tracker, cloud, send } = start();
  send.mockImplementationOnce(async () => true).mockImplementationOnce(async () => false);
  await tracker.flush();
  expect(tracker.pending()).toBe(130);
  await tracker.flush();
  expect(cloud.sent).toEqual([numbered(100, 101), numbered(30, 201)]);
});

test('events that pushed others out of a full queue stay when those arrive', async () => {
  const { tracker, send } = start(false);
  await trackMany(tracker, numbered(500));
  await tracker.flushAll();
  const arrived = Promise.withResolvers<boolean>();
  send.mockReturnValueOnce(arrived.promise);
  const flush = tracker.flush();
  await trackMany(tracker, numbered(100, 501));
  arrived.resolve(true);
  await flush;
  expect(tracker.pending()).toBe(500);
});

test('the fiftieth event sends them all', async () => {
  const { tracker, send } = start();
  await trackMany(tracker, ['A', 'a', 'a b', 'a'.repeat(49), ...numbered(49)]);
  expect(send).not.toHaveBeenCalled();
  await trackMany(tracker, ['e50']);
  await expect.poll(() => send.mock.lastCall?.[0].events).toHaveLength(50);
});

test('switching off is the last thing told, even while events are on their way', async () => {
  const { tracker, cloud, send } = start();
  const registry = quietRegistry();
  const about = { version: '1.2.3', packaged: false, shellVersion: () => '' };
  const reporter = new ErrorReporter({ ...about, send: async () => true });
  registerTelemetryOperations({ handle: registry.registerHandler, tracker, reporter });
  const call = (channel: string, ...args: unknown[]) => registry.invokeHandler(channel, ...args);

  await call('behavior:track', 'ui.menu', { open: true });
  await call('behavior:track', 'app.open');
  const underWay = Promise.withResolvers<boolean>();
  send.mockReturnValueOnce(underWay.promise);
  const flush = tracker.flush();
  await expect.poll(() => send).toHaveBeenCalledTimes(1);
  const off = call('behavior:set-enabled', false);
  underWay.resolve(true);
  expect(await off).toBe(false);
  await flush;
  expect(send.mock.calls[0]?.[0].events).toMatchObject([{ name: 'ui.menu', props: { open: true } }]);
  expect(cloud.sent).toEqual([['settings.behavior']]);

  await trackMany(tracker, ['ui.more']);
  expect(tracker.pending()).toBe(0);
  tracker.persistSync();
  expect(existsSync(queueFile())).toBe(false);
  expect(await start().tracker.enabled()).toBe(false);
  expect(JSON.parse(await readFile(join(userData, 'behavior.json'), 'utf8'))).toEqual({
    device: expect.stringMatching(/^[\w-]{36}$/),
    enabled: false,
  });
});

test('only short plain values go with an event', () => {
  const many = Object.fromEntries(Array.from({ length: 40 }, (_, index) => [`k${index}`, index]));
  expect(Object.keys(sanitizeEventProps(many))).toHaveLength(30);
  expect(
    sanitizeEventProps({ 'a b': 1, text: 'x'.repeat(300), odd: Number.NaN, list: [1], on: true, none: null }),
  ).toEqual({ text: 'x'.repeat(200), on: true, none: null });
});
