import { asObject } from '../../../../shared/as-object.ts';
import { expoSettings } from './launch-config.ts';

/** Of the bar's text. */
export type Tone = 'dark' | 'light';

interface Rgba {
  r: number;
  g: number;
  b: number;
  a: number;
}

function hexChannels(digits: string): number[] {
  const pairs = (digits.length <= 4 ? digits.replace(/./g, '$&$&') : digits).match(/../g) ?? [];
  return pairs.map((pair, index) => Number.parseInt(pair, 16) / (index === 3 ? 255 : 1));
}

function parseCssColor(text: string): Rgba | null {
  const color = text.trim().toLowerCase();
  const hex = /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/.exec(color)?.[1];
  const listed = /^rgba?\(([^()]*)\)$/.exec(color)?.[1] ?? '';
  const channels = hex
    ? hexChannels(hex)
    : listed
        .split(/[\s,/]+/)
        .filter(Boolean)
        .map(Number);
  const [r = Number.NaN, g = Number.NaN, b = Number.NaN, a = 1] = channels;
  return [r, g, b].every(Number.isFinite) ? { r, g, b, a: Number.isFinite(a) ? a : 1 } : null;
}

const opaqueColor = (value: unknown): string | null =>
  typeof value === 'string' && (parseCssColor(value)?.a ?? 0) >= 0.5 ? value.trim() : null;

/** The colour at the top of the page, else the one that the app's settings name. */
export function statusBarBackground(topColor: string | null, appJson: unknown): string {
  const config = expoSettings(appJson);
  return (
    opaqueColor(topColor) ??
    opaqueColor(asObject(config.androidStatusBar)?.backgroundColor) ??
    opaqueColor(config.backgroundColor) ??
    (config.userInterfaceStyle === 'dark' ? '#000000' : '#ffffff')
  );
}

/** Whichever stands out more. */
export function statusBarTone(background: string): Tone {
  const color = parseCssColor(background);
  if (!color || color.a < 0.5) return 'dark';
  const linear = (byte: number) => (byte <= 10 ? byte / 255 / 12.92 : ((byte / 255 + 0.055) / 1.055) ** 2.4);
  const luminance = 0.2126 * linear(color.r) + 0.7152 * linear(color.g) + 0.0722 * linear(color.b);
  return (luminance + 0.05) / 0.05 >= 1.05 / (luminance + 0.05) ? 'dark' : 'light';
}
