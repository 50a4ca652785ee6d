import { asObject } from '../../../../shared/as-object.ts';
import type { DeviceOs } from '../frames/devices.ts';

type Settings = Record<string, unknown>;

export interface Splash {
  image: string | null;
  mode: 'cover' | 'contain';
  background: string;
  /** Without it, the image fills the screen. */
  width: number | null;
}

/** What an app's `app.json` says about its launch on one platform. Images are paths inside the project. */
export interface LaunchConfig {
  name: string;
  icon: string | null;
  adaptive: {
    foreground: string | null;
    backgroundImage: string | null;
    backgroundColor: string | null;
  } | null;
  splash: Splash;
  primaryColor: string | null;
}

const asText = (value: unknown): string | null => (typeof value === 'string' && value.trim()) || null;

export function asColor(value: unknown): string | null {
  const text = asText(value);
  return text && /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(text) ? text : null;
}

export function safeAssetPath(value: unknown): string | null {
  const text = asText(value);
  if (!text || /^([a-z]+:|\/)/i.test(text)) return null;
  const path = text.replace(/^(\.\/)+/, '');
  return path.split('/').includes('..') ? null : path;
}

/** They stand under `expo`, or at the top level. */
export const expoSettings = (appJson: unknown): Settings =>
  asObject(asObject(appJson)?.expo) ?? asObject(appJson) ?? {};

function splashPluginConfig({ plugins }: Settings): Settings | null {
  if (!Array.isArray(plugins)) return null;
  return asObject(plugins.find((entry) => Array.isArray(entry) && entry[0] === 'expo-splash-screen')?.[1]);
}

function readSplashConfig(config: Settings, platform: DeviceOs): Splash {
  const modeOf = ({ resizeMode }: Settings) => (resizeMode === 'cover' ? 'cover' : 'contain');
  const plugin = splashPluginConfig(config) ?? {};
  const background = asColor(plugin.backgroundColor) ?? '#ffffff';
  const image = safeAssetPath(plugin.image);
  if (image) {
    const { imageWidth } = plugin;
    const width = typeof imageWidth === 'number' && imageWidth > 0 ? imageWidth : 200;
    return { image, mode: modeOf(plugin), background, width };
  }
  const splash = asObject(asObject(config[platform])?.splash) ?? asObject(config.splash) ?? {};
  return {
    image: safeAssetPath(splash.image),
    mode: modeOf(splash),
    background: asColor(splash.backgroundColor) ?? background,
    width: null,
  };
}

function readAdaptiveIcon(android: Settings): LaunchConfig['adaptive'] {
  const icon = asObject(android.adaptiveIcon) ?? {};
  const foreground = safeAssetPath(icon.foregroundImage);
  const backgroundColor = asColor(icon.backgroundColor);
  if (!foreground && !backgroundColor) return null;
  return { foreground, backgroundImage: safeAssetPath(icon.backgroundImage), backgroundColor };
}

export function readLaunchConfig(appJson: unknown, fallbackName: string, platform: DeviceOs): LaunchConfig {
  const config = expoSettings(appJson);
  const section = asObject(config[platform]) ?? {};
  const name = asText(config.name);
  const adaptive = platform === 'android' ? readAdaptiveIcon(section) : null;
  return {
    name: name && !/^__[A-Z_]+__$/.test(name) ? name : fallbackName.trim() || 'App',
    icon: safeAssetPath(section.icon) ?? safeAssetPath(config.icon),
    adaptive,
    splash: readSplashConfig(config, platform),
    primaryColor: asColor(config.primaryColor) ?? adaptive?.backgroundColor ?? null,
  };
}

export function launchAssetPaths(appJson: unknown): string[] {
  const paths = (['ios', 'android'] as const).flatMap((platform) => {
    const { icon, adaptive, splash } = readLaunchConfig(appJson, '', platform);
    return [icon, adaptive?.foreground, adaptive?.backgroundImage, splash.image];
  });
  return [...new Set(paths.flatMap((path) => path || []))];
}
