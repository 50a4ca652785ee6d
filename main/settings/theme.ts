import { join } from 'node:path';
import { StoredFile } from '../../common/files/stored-file.ts';
import { asJsonObject } from '../../common/formats/json-shape.ts';
import type { AppWindow } from '../../desktop/windows.ts';
import { app, type ThemePreference } from '../../shared/bridge/areas/app.ts';
import type { RegisterHandler } from '../operations/registry.ts';

const grounds = { light: '#f6f7fa', dark: '#0f1115' } as const;

/** Remembers the window's ground, so that the next start opens in the right colour before there is a page. */
export class WindowTheme {
  readonly #file: StoredFile<{ dark: boolean }>;

  constructor(userData: string) {
    this.#file = new StoredFile(join(userData, 'window.json'), {
      empty: () => ({ dark: false }),
      parse: (value) => ({ dark: asJsonObject(value).dark === true }),
      compact: true,
    });
  }

  async background(): Promise<string> {
    const { dark } = await this.#file.read().catch(() => ({ dark: false }));
    return dark ? grounds.dark : grounds.light;
  }

  async set(window: AppWindow | undefined, theme: ThemePreference, dark: boolean): Promise<void> {
    const chosen = theme === 'light' || theme === 'dark' ? theme : 'system';
    await window?.setTheme(chosen, dark ? grounds.dark : grounds.light);
    await this.#file.write({ dark });
  }
}

export function registerThemeOperation(options: {
  handle: RegisterHandler;
  theme: WindowTheme;
  window(): AppWindow | undefined;
}): void {
  options.handle(app.themeSet, (_page, theme, dark) =>
    options.theme.set(options.window(), theme, dark === true),
  );
}
