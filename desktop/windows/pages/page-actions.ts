import type { Protocol } from 'devtools-protocol';
import { within } from '../../../common/waiting/within.ts';
import type { BrowserSession } from '../../browser-link.ts';
import type { CaptureOptions, Rectangle } from '../../windows.ts';

const captureMs = 8000;

/** Runs a script and answers its awaited value. The page gains nothing by it. */
export const runScript = <T>(session: BrowserSession, script: string, uniqueContextId?: string) =>
  evaluate<T>(session, script, { uniqueContextId });

/** Runs a script in the person's stead: for a moment the page may do what it else may after a click only. */
export const runAsPerson = <T>(session: BrowserSession, script: string) =>
  evaluate<T>(session, script, { userGesture: true });

async function evaluate<T>(
  session: BrowserSession,
  script: string,
  how: Pick<Protocol.Runtime.EvaluateRequest, 'uniqueContextId' | 'userGesture'>,
): Promise<T> {
  const answered = await session.send('Runtime.evaluate', {
    expression: script,
    awaitPromise: true,
    returnByValue: true,
    ...how,
  });
  return resultOf(answered);
}

/** What a script in the page answered; throws what it has thrown. */
export function resultOf({ result, exceptionDetails }: Protocol.Runtime.EvaluateResponse) {
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  return result.value;
}

/** undefined: there is nothing to see, as in a minimised window, which never answers. */
export async function capturePage(
  session: BrowserSession,
  { area, type = 'png', quality, maxWidth }: CaptureOptions = {},
): Promise<Uint8Array | undefined> {
  const clip = await clipOf(session, area, maxWidth);
  if (!clip) return undefined;
  const picture = session
    .send('Page.captureScreenshot', {
      format: type,
      ...(type === 'jpeg' && { quality: quality ?? 80 }),
      ...((area || maxWidth) && { clip }),
    })
    .then(({ data }) => Buffer.from(data, 'base64'));
  return within(captureMs, picture);
}

/** For a page that somebody looks at. Asked for a part, the browser would blank the rest of the window meanwhile. */
export async function captureShownPage(
  session: BrowserSession,
  { area, type = 'png', quality, maxWidth }: CaptureOptions = {},
): Promise<Uint8Array | undefined> {
  const whole = await capturePage(session, { type, quality });
  if (!whole || !(area || maxWidth)) return whole;
  const density = await runScript<number>(session, 'devicePixelRatio');
  const { default: sharp } = await import('sharp');
  const picture = sharp(whole);
  if (area) {
    const size = await picture.metadata();
    const pixel = (place: number, last: number) => Math.min(Math.max(0, Math.round(place * density)), last);
    const left = pixel(area.x, size.width);
    const top = pixel(area.y, size.height);
    const width = pixel(area.x + area.width, size.width) - left;
    const height = pixel(area.y + area.height, size.height) - top;
    if (width <= 0 || height <= 0) return undefined;
    picture.extract({ left, top, width, height });
  }
  return picture.resize({ width: maxWidth, withoutEnlargement: true }).toFormat(type, { quality }).toBuffer();
}

async function clipOf(session: BrowserSession, area: Rectangle | undefined, maxWidth: number | undefined) {
  const { cssVisualViewport: view, cssLayoutViewport: page } = await session.send('Page.getLayoutMetrics');
  const left = Math.max(0, area?.x ?? 0);
  const top = Math.max(0, area?.y ?? 0);
  const right = Math.min(view.clientWidth, area ? area.x + area.width : view.clientWidth);
  const bottom = Math.min(view.clientHeight, area ? area.y + area.height : view.clientHeight);
  if (right <= left || bottom <= top) return undefined;
  const density = maxWidth ? await runScript<number>(session, 'devicePixelRatio') : 1;
  const width = right - left;
  return {
    x: left + page.pageX,
    y: top + page.pageY,
    width,
    height: bottom - top,
    scale: maxWidth ? Math.min(1, maxWidth / (width * density)) : 1,
  };
}

const keys: Record<string, { key: string; code: string; number: number; text?: string }> = {
  Alt: { key: 'Alt', code: 'AltLeft', number: 18 },
  Backspace: { key: 'Backspace', code: 'Backspace', number: 8 },
  Delete: { key: 'Delete', code: 'Delete', number: 46 },
  Down: { key: 'ArrowDown', code: 'ArrowDown', number: 40 },
  Enter: { key: 'Enter', code: 'Enter', number: 13, text: '\r' },
  Escape: { key: 'Escape', code: 'Escape', number: 27 },
  Left: { key: 'ArrowLeft', code: 'ArrowLeft', number: 37 },
  Right: { key: 'ArrowRight', code: 'ArrowRight', number: 39 },
  Space: { key: ' ', code: 'Space', number: 32, text: ' ' },
  Tab: { key: 'Tab', code: 'Tab', number: 9 },
  Up: { key: 'ArrowUp', code: 'ArrowUp', number: 38 },
};

export async function pressKey(session: BrowserSession, kind: 'down' | 'up', name: string): Promise<void> {
  const known = keys[name.replace(/^Arrow/, '')];
  if (!known && [...name].length !== 1) throw new Error(`There is no key named ${name}`);
  const { key, code, number, text } = known ?? { key: name, code: '', number: 0, text: name };
  await session.send('Input.dispatchKeyEvent', {
    type: kind === 'up' ? 'keyUp' : text ? 'keyDown' : 'rawKeyDown',
    key,
    code,
    windowsVirtualKeyCode: number,
    ...(kind === 'down' && { text }),
  });
}

export interface Loads {
  /** `wasCancelled` tells of a load by its loader whether a rule of ours ended it. */
  go(url: string, wasCancelled?: (loader: string) => boolean): Promise<void>;
}

/**
 * Loads addresses and waits for their `load`. A load event may belong to the page before, so it is told apart
 * by its loader. Needs the `Page` domain with its lifecycle events.
 */
export function watchLoads(session: BrowserSession, frameId: string): Loads {
  const begun = new Set<string>();
  let loaded = new Set<string>();
  const waiting = new Map<string, () => void>();
  session.on('Page.lifecycleEvent', ({ name, frameId: frame, loaderId }) => {
    if (frame !== frameId) return;
    if (name === 'init') begun.add(loaderId);
    if (name !== 'load') return;
    // A page may send the browser on before it is complete: what comes in its place counts for it.
    loaded = new Set([...begun, loaderId]);
    begun.clear();
    for (const loader of loaded) waiting.get(loader)?.();
  });
  return {
    async go(url, wasCancelled) {
      const gone = session.gone.then((how) => {
        throw new Error(`The page has ${how}`);
      });
      gone.catch(() => {});
      const { loaderId, errorText } = await Promise.race([session.send('Page.navigate', { url }), gone]);
      if (loaderId && wasCancelled?.(loaderId)) throw new Error('net::ERR_BLOCKED_BY_CLIENT');
      if (errorText) throw new Error(errorText);
      // Without a loader: the same document, at another place.
      if (!loaderId || loaded.has(loaderId)) return;
      const { promise, resolve } = Promise.withResolvers<void>();
      waiting.set(loaderId, resolve);
      await Promise.race([promise, gone]).finally(() => waiting.delete(loaderId));
    },
  };
}

/** A page that has crashed lives on as soon as it is loaded again. */
export async function waitForEnd(session: BrowserSession): Promise<void> {
  while ((await session.gone) !== 'closed');
}
