import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { StoredFile } from '../../common/files/writing/stored-file.ts';
import { asJsonObject } from '../../common/formats/json-shape.ts';
import type { AppWindow, WindowLook } from '../../desktop/windows.ts';
import type { ThemePreference } from '../../shared/bridge/areas/app.ts';

const ground = readFileSync(new URL('../../shared/theme/ground.css', import.meta.url), 'utf8');

/** The page's own colour, before there is a page to know it. The light theme stands first in the file. */
function colourOf(name: 'surface' | 'line' | 'line-strong', theme: 'light' | 'dark'): string {
  const [light, dark] = [...ground.matchAll(new RegExp(`--${name}: ([^;]+)`, 'g'))].map(([, value]) => value);
  const colour = theme === 'light' ? light : dark;
  if (!colour) throw new Error(`The ${theme} theme has no colour "${name}"`);
  return colour;
}

/** The horizon of each page that a start can lead to, as the page itself draws it. */
const horizons = {
  signIn: { colour: 'line-strong', top: 'max(167px, 29vh - 1px)', width: '100%' },
  start: { colour: 'line', top: '47px', width: '240px' },
  workspace: { colour: 'line', top: '47px', width: '100%' },
} as const;
export type FirstPage = keyof typeof horizons;

interface Remembered {
  chosen: ThemePreference;
  dark: boolean;
  /** What the system last asked for. */
  systemDark: boolean;
}

const asChoice = (value: unknown): ThemePreference =>
  value === 'light' || value === 'dark' ? value : 'system';

/** On Linux a browser draws its empty window in the system's colours, unless it is told that the system is dark. */
const opensDark = ({ chosen }: Remembered) => process.platform === 'linux' && chosen === 'dark';

/** Remembers the window's ground, so that the next start opens in the right colour before there is a page. */
export class WindowTheme {
  readonly #file: StoredFile<Remembered>;
  /** The browser takes the system for dark, whatever it is. */
  #toldDark: boolean | undefined;

  constructor(userData: string) {
    this.#file = new StoredFile(join(userData, 'window.json'), {
      empty: () => ({ chosen: 'system', dark: false, systemDark: false }),
      parse(value) {
        const { chosen, dark, systemDark } = asJsonObject(value);
        return { chosen: asChoice(chosen), dark: dark === true, systemDark: systemDark === true };
      },
      compact: true,
    });
  }

  #read(): Promise<Remembered> {
    return this.#file.read().catch(() => ({ chosen: 'system', dark: false, systemDark: false }));
  }

  async name(): Promise<'light' | 'dark'> {
    return (await this.#read()).dark ? 'dark' : 'light';
  }

  async background(): Promise<string> {
    return colourOf('surface', await this.name());
  }

  /** What the window shows until that page is there: its ground, and its horizon as a CSS background. */
  async look(page: FirstPage): Promise<Omit<WindowLook, 'title'>> {
    const { colour, top, width } = horizons[page];
    const line = colourOf(colour, await this.name());
    return {
      background: await this.background(),
      horizon: `linear-gradient(${line} 0 0) 0 ${top} / ${width} 1px no-repeat`,
      opensDark: opensDark(await this.#read()),
    };
  }

  async set(window: AppWindow | undefined, theme: ThemePreference, dark: boolean): Promise<void> {
    const chosen = asChoice(theme);
    const before = await this.#read();
    this.#toldDark ??= opensDark(before);
    const isAuto = chosen === 'system';
    const systemDark = isAuto && !this.#toldDark ? dark : before.systemDark;
    const shown = isAuto && this.#toldDark && !systemDark ? 'light' : chosen;
    // The page still calls what it was told dark; it follows in a moment.
    const shownDark = dark && shown !== 'light';
    await window?.setTheme(shown, colourOf('surface', shownDark ? 'dark' : 'light'));
    await this.#file.write({ chosen, dark: shownDark, systemDark });
  }
}
