import { resolve } from 'node:path';
import type {
  AppIdentifiers,
  StackCandidate,
  StorePlatform,
} from '../../../../shared/records/product-code.ts';
import { type AppCode, readText } from '../app-files.ts';
import { readConfigScript } from './config-script.ts';
import { builtByExpo, type ExpoConfig, findExpoConfig } from './expo-config.ts';
import { type BuiltApp, type Decided, type Given, releasedName } from './given.ts';
import { type GradleBuild, readGradleBuild } from './gradle-build.ts';
import { readXcodeBuild, type XcodeBuild } from './xcode-project.ts';

type App = Pick<StackCandidate, 'appRoot' | 'stack'>;

/** What an app's builds call and count themselves. What a script decides has no value, but tells what decides it. */
export type BuiltNames = Partial<Record<keyof AppIdentifiers, Decided>>;

/** The one reader of an app's names: all that counts, shows or refuses them asks here. */
export async function builtNames(dir: string, { appRoot, stack }: App): Promise<BuiltNames> {
  if (stack === 'web') return {};
  const app: AppCode = { root: resolve(dir, appRoot), stack, broken: new Set() };
  const [android, ios] = await Promise.all([readHalf(app, 'android'), readHalf(app, 'ios')]);
  const versions = [android?.version, ios?.version];
  return {
    androidPackage: android?.id,
    iosBundleId: ios?.id,
    version: versions.find((version) => version?.value) ?? versions.find((version) => version?.by),
    buildNumber: android?.buildNumber,
    iosBuildNumber: ios?.buildNumber,
  };
}

/** As a record of them: what isn't known is absent, and `otherwise` counts where the code says nothing at all. */
export function knownNames(names: BuiltNames, otherwise: AppIdentifiers = {}): AppIdentifiers {
  const known = { ...otherwise };
  for (const field of [
    'androidPackage',
    'iosBundleId',
    'version',
    'buildNumber',
    'iosBuildNumber',
  ] as const) {
    const { value, by } = names[field] ?? {};
    if (value) known[field] = value;
    else if (by) delete known[field];
  }
  return known;
}

/** What an app is for one system, with what says so. */
export type AppHalf = BuiltApp & { gradle?: GradleBuild; xcode?: XcodeBuild; expo?: ExpoConfig };

/** Native code is what gets built, also where a configuration stands beside it. */
export async function readHalf(app: AppCode, system: StorePlatform): Promise<AppHalf | undefined> {
  if (app.stack === (system === 'ios' ? 'android-native' : 'ios-native')) return undefined;
  const gradle = system === 'android' ? await readGradleBuild(app) : undefined;
  const xcode = system === 'ios' ? await readXcodeBuild(app) : undefined;
  const native = gradle ?? xcode;
  if (app.stack === 'flutter') return { ...(await builtByFlutter(app, native)), gradle, xcode };
  const expo = app.stack === 'expo' ? await findExpoConfig(app) : undefined;
  const configured = expo && builtByExpo(expo, system);
  // The cloud gives an Expo app the version of its configuration in any case.
  if (native) {
    const version = configured?.version.value ? configured.version : native.version;
    return { ...native, version, gradle, xcode };
  }
  if (configured) return { ...configured, expo };
  return app.stack === 'capacitor' ? readCapacitor(app) : undefined;
}

/** Flutter gives both systems the same version and number, unless a build spells out its own. */
async function builtByFlutter(app: AppCode, native?: BuiltApp): Promise<BuiltApp> {
  const file = 'pubspec.yaml';
  const { version, buildNumber } = parsePubspecVersion((await readText(app, file)) ?? '');
  return {
    id: native?.id ?? { file },
    version: native?.version.value ? native.version : { value: version, file },
    buildNumber: native?.buildNumber.value ? native.buildNumber : { value: buildNumber, file },
  };
}

export function parsePubspecVersion(text: string): AppIdentifiers {
  const [, version, buildNumber] = /^version:\s*["']?(\d[^\s+"']*)(?:\+(\d+))?/m.exec(text) ?? [];
  return { version, buildNumber };
}

/** Both native halves begin with the name that is written here. */
async function readCapacitor(app: AppCode): Promise<BuiltApp | undefined> {
  for (const file of ['capacitor.config.json', 'capacitor.config.ts', 'capacitor.config.js']) {
    const text = await readText(app, file);
    if (text) return { id: { ...parseCapacitorId(text), file }, version: { file }, buildNumber: { file } };
  }
  return undefined;
}

export function parseCapacitorId(text: string): Given {
  const { given, choices } = readConfigScript(text);
  return releasedName((given.get('appId') ?? []).flatMap(choices));
}
