import { EventEmitter } from 'node:events';
import { expect, test } from 'vitest';
import type { BrowserSession } from '../../browser-link.ts';
import { Listeners } from '../../listeners.ts';
import type { HiddenPageEvents } from '../../windows.ts';
import { Frames } from '../frames.ts';
import { logRequests } from './request-log.ts';

test('a request that the browser asks about anew is one request, and a redirect another', () => {
  const browser = new EventEmitter();
  const session = { send: async () => ({}), on: browser.on.bind(browser) } as unknown as BrowserSession;
  const listeners = new Listeners<HiddenPageEvents>();
  const told: string[] = [];
  listeners.on('request', ({ url }) => told.push(`request ${url}`));
  listeners.on('answered', ({ url, status }) => told.push(`${status} ${url}`));
  logRequests(new Frames('top', () => {}), listeners, undefined).watch(session);

  const pause = (url: string, redirectedRequestId?: string) =>
    browser.emit('Fetch.requestPaused', {
      requestId: url,
      networkId: '1',
      request: { url },
      redirectedRequestId,
    });
  pause('/font');
  browser.emit('Network.requestWillBeSent', { requestId: '1' });
  pause('/font');
  browser.emit('Network.requestWillBeSent', { requestId: '1', redirectResponse: { status: 302 } });
  pause('/moved', '/font');
  browser.emit('Network.loadingFinished', { requestId: '1' });
  expect(told).toEqual(['request /font', '302 /font', 'request /moved', '200 /moved']);
});
