import type { BrowserSession, WaitingTarget } from '../browser-link.ts';

/**
 * A window that a page tries to open never shows. When it shares the opener's thread, closing it while it still
 * waits would freeze the opener, so it is let go; any other one would get its request out that way.
 */
export async function refuseWindow(
  root: BrowserSession,
  session: BrowserSession,
  target: WaitingTarget,
): Promise<void> {
  root.send('Target.closeTarget', { targetId: target.id }).catch(() => {});
  if (target.sharesOpener) session.send('Runtime.runIfWaitingForDebugger').catch(() => {});
  await session.gone;
}
