import { within } from '../../../common/waiting/within.ts';
import type { BrowserSession } from '../../browser-link.ts';
import { Listeners } from '../../listeners.ts';
import type { HiddenPage, HiddenPageEvents, HiddenPageOptions } from '../../windows.ts';
import { answerDialogs } from '../display.ts';
import { Frames } from '../pages/frames.ts';
import { type OwnServers, ownServerScript } from '../pages/own-server.ts';
import { capturePage, pressKey, runAsPerson, waitForEnd, watchLoads } from '../pages/page-actions.ts';
import { logConsole } from './console-log.ts';
import type { HiddenBrowser } from './hidden-browser.ts';
import { logRequests } from './request-log.ts';
import { watchPictures } from './watch-pictures.ts';
import { HiddenSession } from './web-session.ts';

const phone = { width: 390, height: 844, deviceScaleFactor: 1, mobile: true };
const picturesMs = 15_000;
const a4Inches = { paperWidth: 8.27, paperHeight: 11.69 };

export async function openHiddenPage(
  browser: HiddenBrowser,
  ownServers: OwnServers,
  options: HiddenPageOptions,
): Promise<HiddenPage> {
  const { session: webSession, signal, width, height, scale = 1 } = options;
  signal?.throwIfAborted();
  if (!(webSession instanceof HiddenSession)) throw new Error('The session belongs to another browser');

  const listeners = new Listeners<HiddenPageEvents>();
  const context = await browser.use((running) => webSession.context(running));
  const tab = await browser.openPage(context, (frame) => watchFrame(frame));
  const { session, id } = tab;
  const frames = new Frames(id, () => {});
  const requests = logRequests(frames, listeners, ownServers, options.allow);
  const loads = watchLoads(session, id);
  const picturesArrive = watchPictures(session);
  let closed = false;

  /** A frame begins to load after all that it was told here. The page itself may do so sooner, unless it is awaited. */
  function watchFrame(frame: BrowserSession): Promise<unknown> {
    frames.watch(frame);
    const told = Promise.all([
      frame.send('Network.setExtraHTTPHeaders', { headers: options.headers ?? {} }),
      frame.send('Emulation.setScriptExecutionDisabled', { value: options.scripts === false }),
      frame.send('Page.addScriptToEvaluateOnNewDocument', { source: ownServerScript }),
    ]);
    told.catch(() => {});
    requests.watch(frame);
    logConsole(frame, (entry) => listeners.tell('console', entry));
    answerDialogs(frame, () => true);
    return told;
  }
  const told = watchFrame(session);
  session.on('Inspector.targetCrashed', () => listeners.tell('crashed', { reason: 'crashed' }));

  async function close(): Promise<void> {
    closed = true;
    await tab.close().catch(() => {});
  }
  signal?.addEventListener('abort', close, { once: true });
  waitForEnd(session).then(() => {
    closed = true;
    signal?.removeEventListener('abort', close);
  });
  if (signal?.aborted) await close();
  signal?.throwIfAborted();
  await told;
  await session.send('Emulation.setDeviceMetricsOverride', {
    width,
    height,
    deviceScaleFactor: scale,
    mobile: false,
  });

  async function load(url: string, timeoutMs?: number): Promise<void> {
    const loading = loads.go(url, requests.wasCancelled).then(() => true);
    const loaded = await (timeoutMs ? within(timeoutMs, loading) : loading);
    if (!loaded) throw new Error('net::ERR_TIMED_OUT');
  }

  let pressed = false;
  let isPhone = false;
  return {
    get url() {
      return frames.urlOf(id);
    },
    get closed() {
      return closed;
    },
    load: (url, { timeoutMs } = {}) => load(url, timeoutMs),
    async setHtml(html, { patienceMs = picturesMs } = {}) {
      await load('about:blank');
      await session.send('Page.setDocumentContent', { frameId: id, html });
      if (!(await picturesArrive(patienceMs))) await session.send('Page.stopLoading');
    },
    run: (script) => runAsPerson(session, script),
    runInFrames: (script) => frames.ask(script),
    capture: (wanted) => capturePage(session, wanted),
    async pixels({ area, width: wide } = {}) {
      const picture = await capturePage(session, { area, maxWidth: wide });
      if (!picture) throw new Error('There is nothing to see in that place');
      const { default: sharp } = await import('sharp');
      const { data, info } = await sharp(picture)
        .resize({ width: wide })
        .ensureAlpha()
        .raw()
        .toBuffer({ resolveWithObject: true });
      return { width: info.width, height: info.height, rgba: data };
    },
    async pdf({ landscape = false } = {}) {
      const { data } = await session.send('Page.printToPDF', {
        landscape,
        printBackground: true,
        preferCSSPageSize: true,
        ...a4Inches,
      });
      return Buffer.from(data, 'base64');
    },
    key: (kind, key) => pressKey(session, kind, key),
    async mouse(kind, x, y) {
      const wasPressed = pressed;
      if (kind !== 'move') pressed = kind === 'down';
      if (isPhone) {
        // A finger that doesn't touch the glass moves nothing.
        if (kind !== 'move' || wasPressed) await touch(session, kind, x, y);
        return;
      }
      await session.send('Input.dispatchMouseEvent', {
        type: kind === 'move' ? 'mouseMoved' : kind === 'down' ? 'mousePressed' : 'mouseReleased',
        x,
        y,
        button: kind === 'move' && !pressed ? 'none' : 'left',
        buttons: pressed ? 1 : 0,
        clickCount: kind === 'move' ? 0 : 1,
      });
    },
    async emulatePhone() {
      isPhone = true;
      await session.send('Emulation.setDeviceMetricsOverride', phone);
      await session.send('Emulation.setTouchEmulationEnabled', { enabled: true, maxTouchPoints: 5 });
    },
    async slowDown(rate) {
      await session.send('Emulation.setCPUThrottlingRate', { rate });
    },
    on: (event, listener) => listeners.on(event, listener),
    close,
  };
}

async function touch(
  session: BrowserSession,
  kind: 'move' | 'down' | 'up',
  x: number,
  y: number,
): Promise<void> {
  await session.send('Input.dispatchTouchEvent', {
    type: kind === 'move' ? 'touchMove' : kind === 'down' ? 'touchStart' : 'touchEnd',
    touchPoints: kind === 'up' ? [] : [{ x, y }],
  });
}
