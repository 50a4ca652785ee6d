import { pollUntil } from '../../../common/waiting/poll-until.ts';
import type { BrowserSession, RunningBrowser } from '../../browser-link.ts';
import { runScript, watchLoads } from './page-actions.ts';

/** How a window that opens is waited for. */
export const opening = { everyMs: 10, timeoutMs: 15_000 };

interface EmptyPageOptions {
  context?: string;
  focused?: boolean;
}

/** Runs a script on an empty page. */
export async function runOnEmptyPage<T>(
  browser: RunningBrowser,
  url: string,
  script: string,
  options?: EmptyPageOptions,
): Promise<T> {
  const page = await openEmptyPage(browser, url, options);
  return page.run<T>(script).finally(page.close);
}

/**
 * A hidden page of that address which never reaches a server: it is answered with an empty document. So one can get
 * at what the browser keeps for an origin without running the origin's own scripts.
 */
export async function openEmptyPage(
  browser: RunningBrowser,
  url: string,
  { context, focused = false }: EmptyPageOptions = {},
) {
  const { root } = browser;
  const { targetId } = await root.send('Target.createTarget', {
    url: 'about:blank',
    ...(context ? { browserContextId: context } : { hidden: true }),
  });
  const close = async () => {
    await root.send('Target.closeTarget', { targetId }).catch(() => {});
  };
  try {
    const { sessionId } = await root.send('Target.attachToTarget', { targetId, flatten: true });
    const session = browser.session(sessionId);
    await showEmpty(session, targetId, url);
    if (focused) await session.send('Emulation.setFocusEmulationEnabled', { enabled: true });
    return { run: <T>(script: string) => runScript<T>(session, script), close };
  } catch (error) {
    await close();
    throw error;
  }
}

async function showEmpty(session: BrowserSession, targetId: string, url: string): Promise<void> {
  session.on('Fetch.requestPaused', ({ requestId }) => {
    const responseHeaders = [{ name: 'content-type', value: 'text/html' }];
    session
      .send('Fetch.fulfillRequest', { requestId, responseCode: 200, responseHeaders, body: '' })
      .catch(() => {});
  });
  const loads = watchLoads(session, targetId);
  await Promise.all([
    session.send('Fetch.enable', {}),
    session.send('Page.enable'),
    session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
  ]);
  await loads.go(url);
}

/** What a window shows before it has been given an address. */
export function titledPage(title: string): string {
  const page = `<title>${title}</title><body style="background:Canvas">`;
  return `data:text/html;charset=utf-8,${encodeURIComponent(page)}`;
}

/** Leaving that page sooner could lose the one that is to follow. */
export async function untilTitled(session: BrowserSession): Promise<void> {
  const isThere = `location.protocol === 'data:' && document.readyState === 'complete'`;
  const ask = () => runScript<boolean>(session, isThere).catch(() => false);
  const there = await pollUntil(async () => (await ask()) || undefined, opening);
  if (!there) throw new Error('The window did not open');
}
