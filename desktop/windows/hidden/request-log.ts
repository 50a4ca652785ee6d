import type { Protocol } from 'devtools-protocol';
import type { BrowserSession } from '../../browser-link.ts';
import type { Listeners } from '../../listeners.ts';
import type { HiddenPageEvents, HiddenPageOptions } from '../../windows.ts';
import { answerFramed, framedAnswers } from '../pages/framed-answer.ts';
import type { Frames } from '../pages/frames.ts';
import type { OwnServers } from '../pages/own-server.ts';

const blocked = 'net::ERR_BLOCKED_BY_CLIENT';
const aborted = 'net::ERR_ABORTED';

export interface RequestLog {
  watch(session: BrowserSession): void;
  /** Whether it was `allow` that kept this document from loading. */
  wasCancelled(loader: string): boolean;
}

/** Asks about each http(s) request of a page before it leaves, and tells how it ended. */
export function logRequests(
  frames: Frames,
  listeners: Listeners<HiddenPageEvents>,
  ownServers: OwnServers,
  allow: HiddenPageOptions['allow'],
): RequestLog {
  /** Redirects share an id: the addresses that a request has yet to be answered for, in order. */
  const open = new Map<string, string[]>();
  const statuses = new Map<string, number>();
  const cancelled = new Set<string>();
  /** The addresses of cancelled requests that their page still waits for. */
  const awaited = new Map<string, string>();
  /** Scripts that workers begin with: only the worker itself would hear how they arrive. */
  const workers = new Set<string>();

  function decide(paused: Protocol.Fetch.RequestPausedEvent): 'BlockedByClient' | 'Aborted' | undefined {
    const { networkId = paused.requestId } = paused;
    const request = frames.requestOf(paused);
    const { url, kind } = request;
    if (allow?.(request) === false) {
      cancelled.add(networkId);
      if (kind !== 'Document') {
        awaited.set(networkId, url);
        return 'BlockedByClient';
      }
      listeners.tell('failed', { url, error: blocked });
      listeners.tell('not-loaded', { url, error: blocked });
      // Leaves the page as it is; any other reason would put an error page in its place.
      return 'Aborted';
    }
    if (workers.delete(networkId)) return undefined;
    // The browser asks twice about one request that it begins anew, as it does with preloaded fonts.
    if (open.has(networkId) && !paused.redirectedRequestId) return undefined;
    open.set(networkId, [...(open.get(networkId) ?? []), url]);
    listeners.tell('request', request);
    return undefined;
  }

  function finish(id: string): string | undefined {
    const urls = open.get(id);
    const url = urls?.shift();
    if (urls?.length === 0) open.delete(id);
    return url;
  }

  function watch(session: BrowserSession): void {
    session.on('Fetch.requestPaused', (paused) => {
      if (ownServers.tells(session, paused)) return;
      if (paused.responseStatusCode || paused.responseErrorReason) {
        answerFramed(session, paused).catch(() => {});
        return;
      }
      const url = ownServers.requestMeant(paused);
      const errorReason = decide(url ? { ...paused, request: { ...paused.request, url } } : paused);
      const { requestId } = paused;
      const sent = errorReason
        ? session.send('Fetch.failRequest', { requestId, errorReason })
        : session.send('Fetch.continueRequest', { requestId, url });
      sent.catch(() => {});
    });
    session.on('Network.requestWillBeSent', ({ requestId, loaderId, type, redirectResponse }) => {
      if (type === 'Script' && !loaderId) workers.add(requestId);
      const url = redirectResponse && finish(requestId);
      if (url) listeners.tell('answered', { url, status: redirectResponse.status });
    });
    session.on('Network.responseReceived', ({ requestId, response }) => {
      if (open.has(requestId)) statuses.set(requestId, response.status);
    });
    session.on('Network.loadingFinished', ({ requestId }) => {
      const url = finish(requestId);
      if (url) listeners.tell('answered', { url, status: statuses.get(requestId) ?? 200 });
      statuses.delete(requestId);
    });
    session.on('Network.loadingFailed', ({ requestId, errorText, type }) => {
      const refused = awaited.get(requestId);
      if (refused) listeners.tell('failed', { url: refused, error: blocked });
      awaited.delete(requestId);
      const url = finish(requestId);
      const status = statuses.get(requestId);
      statuses.delete(requestId);
      if (!url || cancelled.has(requestId)) return;
      const error = errorText || aborted;
      // A page need not read an answer to its end.
      if (status !== undefined && error === aborted) {
        listeners.tell('answered', { url, status });
        return;
      }
      listeners.tell('failed', { url, error });
      if (type === 'Document') listeners.tell('not-loaded', { url, error });
    });
    const sent = [
      session.send('Network.enable'),
      session.send('Network.setBypassServiceWorker', { bypass: true }),
      session.send('Fetch.enable', {
        patterns: [{ urlPattern: 'http://*' }, { urlPattern: 'https://*' }, ...framedAnswers],
      }),
    ];
    Promise.all(sent).catch(() => {});
  }

  return { watch, wasCancelled: (loader) => cancelled.has(loader) };
}
