import { pollUntil } from '../../../common/waiting/poll-until.ts';
import type { BrowserSession } from '../../browser-link.ts';
import { runScript } from '../pages/page-actions.ts';

/** Measuring lays the page out, and only that makes it ask for its backgrounds. */
const laidOut = 'document.documentElement.offsetHeight, document.readyState === "complete"';

/**
 * Gives a wait for a page's pictures, which answers false when its time is over. A document that was handed to
 * the page calls itself complete before they are there, so the requests are counted.
 */
export function watchPictures(session: BrowserSession): (timeoutMs: number) => Promise<boolean> {
  const underWay = new Set<string>();
  session.on('Network.requestWillBeSent', ({ requestId, type }) => {
    if (type === 'Image') underWay.add(requestId);
  });
  session.on('Network.loadingFinished', ({ requestId }) => underWay.delete(requestId));
  session.on('Network.loadingFailed', ({ requestId }) => underWay.delete(requestId));

  const arrived = async () =>
    ((await runScript<boolean>(session, laidOut)) && underWay.size === 0) || undefined;
  return async (timeoutMs) => (await pollUntil(arrived, { everyMs: 20, timeoutMs })) ?? false;
}
