import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { writeToBackend } from './backend/write-to-backend.ts';
import { createPushKey } from './key/create-push-key.ts';

const velmora = vi.hoisted(() => ({
  iosPushAuto: vi.fn(),
  iosPushBrowser: vi.fn(),
  iosPushBackend: vi.fn(),
}));
vi.mock('../../ui/bridge.ts', () => ({ velmora }));

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.resetAllMocks();
});

test('a pending backend is asked again without the token, and no more once the view is gone', async () => {
  velmora.iosPushBackend.mockResolvedValue({ status: 'pending' });
  let shown = true;
  const writing = writeToBackend('p', { provider: 'vercel', token: 'secret', force: true }, () => shown);
  await vi.advanceTimersByTimeAsync(15_000);
  shown = false;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await writing).toBeUndefined();
  expect(velmora.iosPushBackend.mock.calls).toEqual([
    [{ projectId: 'p', provider: 'vercel', token: 'secret', force: true }],
    [{ projectId: 'p' }],
  ]);
});

test.each([
  ['the cloud’s team', 'CLOUDTEAM1', true, [['p', 'CLOUDTEAM1']]],
  ['the board’s team', null, true, [['p', 'BOARDTEAM1']]],
  ['nobody, when the view is gone', null, false, []],
])('Apple’s site opens for %s', async (_name, teamId, shown, opened) => {
  velmora.iosPushAuto.mockResolvedValue({ status: 'manual', teamId });
  await createPushKey('p', { teamId: 'BOARDTEAM1', isShown: () => shown, onBrowser() {} });
  expect(velmora.iosPushBrowser.mock.calls).toEqual(opened);
});
