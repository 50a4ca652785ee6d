import { afterEach, expect, test, vi } from 'vitest';
import type { BrowserSession } from '../../browser-link.ts';
import { Listeners } from '../../listeners.ts';
import { appOrigin } from '../app-origin.ts';
import { openBridge, worldName } from './bridge.ts';

afterEach(() => {
  vi.useRealTimers();
});

test('a long value that comes when nobody waits for it any more is thrown away', async () => {
  vi.useFakeTimers();
  const events = new Listeners<Record<string, unknown>>();
  const session = {
    send: async () => ({ result: {} }),
    on: (event: string, listener: (data: unknown) => void) => events.on(event, listener),
  } as unknown as BrowserSession;
  const bridge = openBridge({
    ...{ root: session, session, frameId: 'top', folder: '' },
    ...{ table: { requests: ['keep'], events: {}, fixed: {} }, answer: vi.fn(), onShellMessage: vi.fn() },
    asker: { closed: false, push: vi.fn() },
  });
  const context = { id: 1, uniqueId: '1', name: worldName, origin: appOrigin, auxData: { frameId: 'top' } };
  events.tell('Runtime.executionContextCreated', { context });
  const url = `blob:${appOrigin}/1`;
  const payload = JSON.stringify({ kind: 'long', url, pieces: [1], id: 1 });
  events.tell('Runtime.bindingCalled', { name: 'toMain', payload, executionContextId: 1 });
  await vi.advanceTimersByTimeAsync(300_000);

  const late = { url, frameId: 'top', name: 'value', file: new Promise<string>(() => {}), cancel: vi.fn() };
  expect(bridge.takeDownload(late)).toBe(true);
  expect(late.cancel).toHaveBeenCalledOnce();
});
