import { asObject, type JsonObject } from '../../../shared/as-object.ts';
import { appSettingsOf } from '../../projects/records/app-json.ts';
import { parseAppConfigIds } from '../../projects/stack/identifiers.ts';
import { readJson, readManifest } from './app-files.ts';
import type { CheckContext } from './check-context.ts';

export interface ExpoConfig {
  file: string;
  config: JsonObject;
  /** What a script works out in place of spelling it, by the name of the setting. */
  computed?: Record<'package' | 'bundleIdentifier', string | undefined>;
}

export const isExpoConfigFile = (path: string): boolean =>
  /(^|\/)app\.(json|config\.(json|ts|js))$/.test(path);

export async function findExpoConfig(context: CheckContext): Promise<ExpoConfig | undefined> {
  for (const file of ['app.json', 'app.config.json']) {
    const document = await readJson(context, file);
    if (document) return { file, config: appSettingsOf(document) };
  }
  for (const file of ['app.config.ts', 'app.config.js']) {
    const found = await readManifest(context, file, (text) => ({
      config: configInScript(text),
      computed: {
        package: computedValue(text, 'package'),
        bundleIdentifier: computedValue(text, 'bundleIdentifier'),
      },
    }));
    if (found) return { file, ...found };
  }
  return undefined;
}

/** A script is foreign code and never run: only the values that it spells out count. */
function configInScript(text: string): JsonObject {
  const { androidPackage, iosBundleId } = parseAppConfigIds(text);
  const versionCode = /\bversionCode\s*:\s*(\d+)/.exec(text)?.[1];
  return {
    icon: /\bicon\s*:\s*["'`]([^"'`]+)["'`]/.exec(text)?.[1],
    android: { package: androidPackage, versionCode: versionCode && Number(versionCode) },
    ios: { bundleIdentifier: iosBundleId, supportsTablet: /\bsupportsTablet\s*:\s*true/.test(text) },
  };
}

function computedValue(text: string, setting: string): string | undefined {
  const value = new RegExp(`\\b${setting}\\s*:\\s*([^,}\\n]+)`).exec(text)?.[1]?.trim();
  return value && !/^["'`][^"'`$]*["'`]$/.test(value) ? value : undefined;
}

/** The plugins that are given options. */
export function configuredPlugins({ plugins }: JsonObject): { name: unknown; options: JsonObject }[] {
  const entries: unknown[] = Array.isArray(plugins) ? plugins : [];
  return entries.filter(Array.isArray).flatMap(([name, given]) => {
    const options = asObject(given);
    return options ? [{ name, options }] : [];
  });
}

export const pluginOptions = (config: JsonObject, plugin: string): JsonObject | undefined =>
  configuredPlugins(config).find(({ name }) => name === plugin)?.options;

/** A configuration is written by hand: any of its values may be of the wrong kind. */
export const textIn = (value: unknown): string | undefined =>
  typeof value === 'string' && value.trim() ? value : undefined;

export const numberIn = (value: unknown): number | undefined =>
  typeof value !== 'object' && /^\d+$/.test(String(value)) ? Number(value) : undefined;
