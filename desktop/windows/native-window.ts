import { readFile } from 'node:fs/promises';
import { after } from '../../common/waiting/sleep.ts';
import type { BrowserSession } from '../browser-link.ts';
import type { AppWindowOptions, Size } from '../windows.ts';
import { runScript } from './pages/page-actions.ts';

const snapBackMs = 150;

type State = 'normal' | 'minimized' | 'maximized' | 'fullscreen';
export interface Area extends Size {
  left: number;
  top: number;
}
type Screen = Record<'availWidth' | 'availHeight' | 'availLeft' | 'availTop', number>;

/** The window around a page: its place on the screen and its state. */
export class NativeWindow {
  #root: BrowserSession;
  #id: number;
  #smallest: Size = { width: 0, height: 0 };
  #stopSnap = () => {};

  private constructor(root: BrowserSession, id: number) {
    this.#root = root;
    this.#id = id;
  }

  static async of(root: BrowserSession, targetId: string): Promise<NativeWindow> {
    const { windowId } = await root.send('Browser.getWindowForTarget', { targetId });
    return new NativeWindow(root, windowId);
  }

  /** Sizes the window by the screen that its page is on, and puts it in the middle. */
  async place(page: BrowserSession, sizeFor: AppWindowOptions['size']): Promise<Area> {
    const { availWidth, availHeight, availLeft, availTop } = await runScript<Screen>(
      page,
      '(({ availWidth, availHeight, availLeft, availTop }) => ({ availWidth, availHeight, availLeft, availTop }))(screen)',
    );
    const { width, height, smallest } = sizeFor({ width: availWidth, height: availHeight });
    this.#smallest = smallest;
    const left = availLeft + Math.max(0, Math.round((availWidth - width) / 2));
    const top = availTop + Math.max(0, Math.round((availHeight - height) / 2));
    const area = { left, top, width, height };
    await this.setBounds(area);
    return area;
  }

  /** The browser knows no smallest size: a window made too small grows back. */
  resized({ width, height }: Size): void {
    this.#stopSnap();
    const { width: leastWidth, height: leastHeight } = this.#smallest;
    if (width >= leastWidth && height >= leastHeight) return;
    const enough = { width: Math.max(width, leastWidth), height: Math.max(height, leastHeight) };
    this.#stopSnap = after(snapBackMs, () => this.setBounds(enough).catch(() => {}));
  }

  minimise(): Promise<void> {
    return this.#setState('minimized');
  }

  async restore(): Promise<void> {
    if ((await this.#state()) === 'minimized') await this.#setState('normal');
  }

  async toggleFullScreen(): Promise<void> {
    await this.#setState((await this.#state()) === 'fullscreen' ? 'normal' : 'fullscreen');
  }

  async #state(): Promise<State | undefined> {
    const { bounds } = await this.#root.send('Browser.getWindowBounds', { windowId: this.#id });
    return bounds.windowState;
  }

  async #setState(windowState: State): Promise<void> {
    await this.#root.send('Browser.setWindowBounds', { windowId: this.#id, bounds: { windowState } });
  }

  async setBounds(bounds: Partial<Area>): Promise<void> {
    await this.#root.send('Browser.setWindowBounds', { windowId: this.#id, bounds });
  }
}

/** macOS only. A picture that can't be read is no reason not to start. */
export async function setDockIcon(root: BrowserSession, file: string): Promise<void> {
  if (process.platform !== 'darwin') return;
  const image = await readFile(file, 'base64').catch(() => undefined);
  if (image) await root.send('Browser.setDockTile', { image }).catch(() => {});
}
