import { EventEmitter } from 'node:events';
import { expect, test } from 'vitest';
import type { BrowserSession } from '../../browser-link.ts';
import { Listeners } from '../../listeners.ts';
import type { HiddenPageEvents } from '../../windows.ts';
import { Frames } from '../pages/frames.ts';
import { OwnServers } from '../pages/own-server.ts';
import { logRequests } from './request-log.ts';

test('every request that is told has an end: one asked about twice, a redirect, and none of a worker', () => {
  const browser = new EventEmitter();
  const session = { send: async () => ({}), on: browser.on.bind(browser) } as unknown as BrowserSession;
  const listeners = new Listeners<HiddenPageEvents>();
  const told: string[] = [];
  listeners.on('request', ({ url }) => told.push(`request ${url}`));
  listeners.on('answered', ({ url, status }) => told.push(`${status} ${url}`));
  logRequests(new Frames('top', () => {}), listeners, new OwnServers(), undefined).watch(session);

  const pause = (url: string, redirectedRequestId?: string, networkId = '1') =>
    browser.emit('Fetch.requestPaused', {
      requestId: url,
      networkId,
      request: { url, headers: {} },
      redirectedRequestId,
    });
  browser.emit('Network.requestWillBeSent', { requestId: '2', loaderId: '', type: 'Script' });
  pause('/worker', undefined, '2');
  pause('/font');
  browser.emit('Network.requestWillBeSent', { requestId: '1', loaderId: 'page', type: 'Font' });
  pause('/font');
  browser.emit('Network.requestWillBeSent', { requestId: '1', redirectResponse: { status: 302 } });
  pause('/moved', '/font');
  browser.emit('Network.loadingFinished', { requestId: '1' });
  expect(told).toEqual(['request /font', '302 /font', 'request /moved', '200 /moved']);
});
