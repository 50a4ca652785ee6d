import { velmora } from '../bridge.ts';
import { readStored, writeStored } from '../hooks/stored.ts';

export type ThemeChoice = 'light' | 'dark' | 'system';
export const fontSizes = ['normal', 'large', 'xlarge'] as const;
export type FontSize = (typeof fontSizes)[number];

const themeKey = 'tova-theme';
const fontKey = 'tova-font-size';
const root = () => document.documentElement;
const lightSystem = () => matchMedia('(prefers-color-scheme: light)');

export function storedTheme(): ThemeChoice {
  const stored = readStored(themeKey);
  return stored === 'light' || stored === 'dark' ? stored : 'system';
}

/** Paints the page in the chosen theme and lets the window around it follow. */
export function applyTheme(): void {
  const choice = storedTheme();
  const theme = choice === 'system' ? (lightSystem().matches ? 'light' : 'dark') : choice;
  root().dataset.theme = theme;
  velmora.themeSet(choice, theme === 'dark').catch(() => {});
}

export function setTheme(choice: ThemeChoice): void {
  writeStored(themeKey, choice);
  applyTheme();
}

/** While the theme follows the system, a change there repaints the page. */
export function watchSystemTheme(): void {
  lightSystem().addEventListener('change', () => {
    if (storedTheme() === 'system') applyTheme();
  });
}

export function storedFontSize(): FontSize {
  const stored = readStored(fontKey);
  return stored === 'large' || stored === 'xlarge' ? stored : 'normal';
}

export function applyFontSize(size: FontSize = storedFontSize()): void {
  if (size === 'normal') delete root().dataset.font;
  else root().dataset.font = size;
}

export function setFontSize(size: FontSize): void {
  writeStored(fontKey, size);
  applyFontSize(size);
}
