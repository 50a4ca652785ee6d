import { every, sleep } from '../../../common/waiting/sleep.ts';
import { within } from '../../../common/waiting/within.ts';
import type { BrowserSession } from '../../browser-link.ts';
import type { Bridge } from './bridge.ts';

const heartbeatMs = 10_000;
const hangingSeconds = 5;
/** One that crashes at every load would else keep the computer busy. */
const crashPauseMs = 1_000;

/** Counts the questions that wait for the user: a page stands still as long as one is open. */
export function countDialogs(): { watch(session: BrowserSession): void; readonly open: number } {
  let open = 0;
  return {
    watch(session) {
      session.on('Page.javascriptDialogOpening', () => {
        open += 1;
      });
      session.on('Page.javascriptDialogClosed', () => {
        open -= 1;
      });
    },
    get open() {
      return open;
    },
  };
}

/**
 * Tells when the page has not answered twice in a row, though the browser itself did: on a computer that is
 * overloaded or just wakes, all are late. Answers the function that stops watching.
 */
export function watchHeartbeat(
  { bridge, browser, dialogs }: { bridge: Bridge; browser: BrowserSession; dialogs: { open: number } },
  onHanging: () => void,
): () => void {
  const isAwake = () => browser.send('Browser.getVersion').catch(() => undefined);
  /** In steps: were we held up ourselves, the page loses no more than one of them. */
  async function isHanging(): Promise<boolean> {
    // Where there is no page, none hangs.
    const answer = bridge.inShell(() => true).catch(() => true);
    for (let second = 0; second < hangingSeconds; second++) {
      if (await within(1000, answer)) return false;
      if (!(await within(1000, isAwake()))) return false;
    }
    return dialogs.open === 0;
  }
  let missed = 0;
  return every(heartbeatMs, async () => {
    missed = dialogs.open === 0 && (await isHanging()) ? missed + 1 : 0;
    if (missed >= 2) onHanging();
  });
}

/** Knows whether the window has the focus. `check` is due whenever the page or a frame won or lost it. */
export function watchFocus(
  bridge: Bridge,
  onChange: (focused: boolean) => void,
): { check(): Promise<void>; readonly focused: boolean } {
  let focused = false;
  let isChecking = false;
  return {
    async check() {
      if (isChecking) return;
      isChecking = true;
      // It may only be moving between the page and a frame.
      await sleep(20);
      isChecking = false;
      const now = await bridge.inShell(() => document.hasFocus()).catch(() => focused);
      if (now === focused) return;
      focused = now;
      onChange(focused);
    },
    get focused() {
      return focused;
    },
  };
}

/** Has a page that crashed loaded again, after a moment. */
export function reviveAfterCrash(
  session: BrowserSession,
  { onCrash, load }: { onCrash(): void; load(): Promise<void> },
): void {
  session.on('Inspector.targetCrashed', async () => {
    onCrash();
    await sleep(crashPauseMs);
    await load();
  });
}
