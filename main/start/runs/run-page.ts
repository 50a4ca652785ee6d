import { writeFile } from 'node:fs/promises';
import { pollUntil } from '../../../common/waiting/poll-until.ts';
import type { AppWindow } from '../../../desktop/windows.ts';
import { type Spot, selectors } from './selectors.ts';

/** For what the window draws by itself; a busy machine may need that long. */
const patienceMs = 60_000;

export type RunWindow = Pick<AppWindow, 'run' | 'capture' | 'key' | 'load' | 'show'>;

const all = (spot: Spot) => `[...document.querySelectorAll(${JSON.stringify(selectors[spot])})]`;

/** The main window's page as a scripted run handles it. A wait that runs out answers false. */
export class RunPage {
  readonly window: RunWindow;

  constructor(window: RunWindow) {
    this.window = window;
  }

  has(spot: Spot): Promise<boolean> {
    return this.window.run(`${all(spot)}.length > 0`);
  }

  waitFor(spot: Spot, timeoutMs = patienceMs, atLeast = 1): Promise<boolean> {
    return this.#until(`${all(spot)}.length >= ${atLeast}`, timeoutMs);
  }

  waitUntilGone(spot: Spot, timeoutMs = patienceMs): Promise<boolean> {
    return this.#until(`${all(spot)}.length === 0`, timeoutMs);
  }

  /** Clicks the first that holds these words, as soon as it is there and enabled. */
  click(spot: Spot, words = ''): Promise<boolean> {
    const fits = `(one) => !one.matches(':disabled, [aria-disabled]') && one.textContent.includes(${JSON.stringify(words)})`;
    return this.#until(`((one) => (one?.click(), Boolean(one)))(${all(spot)}.find(${fits}))`, patienceMs);
  }

  /** Through the field's own setter, or the interface would not notice the change. */
  type(spot: Spot, text: string): Promise<boolean> {
    const script = `((field) => {
      if (!field || field.disabled) return false;
      Object.getOwnPropertyDescriptor(field.constructor.prototype, 'value').set.call(field, ${JSON.stringify(text)});
      return field.dispatchEvent(new Event('input', { bubbles: true }));
    })(${all(spot)}[0])`;
    return this.#until(script, patienceMs);
  }

  async press(key: string): Promise<void> {
    await this.window.key('down', key);
    await this.window.key('up', key);
  }

  /** `read` is the source of a function from an element to plain data. */
  readAll<T>(spot: Spot, read: string): Promise<T[]> {
    return this.window.run(`${all(spot)}.map(${read})`);
  }

  /** What is visible of the first; null when there is none. */
  textOf(spot: Spot): Promise<string | null> {
    return this.window.run(`${all(spot)}[0]?.innerText ?? null`);
  }

  /** The suffix goes before the path's ".png". */
  async capture(path: string, suffix = ''): Promise<void> {
    const picture = await this.window.capture();
    if (!picture) throw new Error('there is nothing to capture');
    await writeFile(suffix ? `${path.replace(/\.png$/, '')}${suffix}.png` : path, picture);
  }

  async #until(script: string, timeoutMs: number): Promise<boolean> {
    const ask = async () => (await this.window.run<boolean>(script)) || undefined;
    return (await pollUntil(ask, { everyMs: 250, timeoutMs })) ?? false;
  }
}
