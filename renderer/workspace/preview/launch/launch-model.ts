import type { DeviceOs } from '../frames/devices.ts';
import { asColor, readLaunchConfig, type Splash } from './launch-config.ts';

export interface LaunchAssets {
  appJson: unknown;
  /** The object address of each image that could be read, by its path. */
  urls: ReadonlyMap<string, string>;
  /** The paths whose images are still the template's. */
  defaults: readonly string[];
}

export type IconModel =
  | { kind: 'adaptive'; foreground: string; backgroundImage: string | null; backgroundColor: string }
  | { kind: 'image'; src: string }
  | { kind: 'placeholder'; letter: string; background: string; foreground: string };

/** What the simulation draws. Images are addresses. */
export interface LaunchModel {
  name: string;
  label: string;
  icon: IconModel;
  splash: Splash;
  tip: 'missing' | 'default' | null;
}

const labelWidthLimits = { ios: 12, android: 11 };
const wideCharPattern =
  /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe4f\uff00-\uff60\uffe0-\uffe6\p{Extended_Pictographic}]/u;

const graphemes = (text: string) => Array.from(new Intl.Segmenter().segment(text), ({ segment }) => segment);
const unitsOf = (signs: string[]) =>
  signs.reduce((sum, sign) => sum + (wideCharPattern.test(sign) ? 2 : 1), 0);

/** The name as a home screen shows it. */
export function truncateLabel(text: string, platform: DeviceOs): string {
  const limit = labelWidthLimits[platform];
  const signs = graphemes(text.trim().replace(/\s+/g, ' ')).slice(0, limit + 1);
  if (unitsOf(signs) <= limit) return signs.join('');
  while (unitsOf(signs) > limit - 1) signs.pop();
  return `${signs.join('').trimEnd()}…`;
}

function letterIcon(name: string, color: string | null): IconModel {
  const hue = [...name].reduce((sum, sign) => (sum * 31 + (sign.codePointAt(0) ?? 0)) % 360, 0);
  return {
    kind: 'placeholder',
    letter: graphemes(name.trim())[0]?.toLocaleUpperCase() ?? 'A',
    background: asColor(color) ?? `hsl(${hue} 62% 52%)`,
    foreground: '#ffffff',
  };
}

export function buildLaunchModel(
  assets: LaunchAssets,
  fallbackName: string,
  platform: DeviceOs,
): LaunchModel {
  const {
    name,
    icon: iconPath,
    adaptive,
    splash,
    primaryColor,
  } = readLaunchConfig(assets.appJson, fallbackName, platform);
  const address = (path?: string | null) => (path && assets.urls.get(path)) || null;
  const [foreground, src, image] = [address(adaptive?.foreground), address(iconPath), address(splash.image)];

  let icon: IconModel = src ? { kind: 'image', src } : letterIcon(name, primaryColor);
  if (adaptive && foreground) {
    const backgroundColor = adaptive.backgroundColor ?? '#ffffff';
    icon = {
      kind: 'adaptive',
      foreground,
      backgroundImage: address(adaptive.backgroundImage),
      backgroundColor,
    };
  }

  const inUse = [foreground ? adaptive?.foreground : iconPath, splash.image];
  const isDefault = assets.defaults.some((path) => inUse.includes(path));
  const tip = icon.kind === 'placeholder' || !image ? 'missing' : isDefault ? 'default' : null;
  return { name, label: truncateLabel(name, platform), icon, splash: { ...splash, image }, tip };
}
