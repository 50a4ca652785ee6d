import { resolve } from 'node:path';
import type { AppIdentifiers, StackCandidate } from '../../../../shared/records/product-code.ts';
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
  const [android, ios] = await Promise.all([readAndroidApp(app), readIosApp(app)]);
  return {
    androidPackage: android?.id,
    iosBundleId: ios?.id,
    version: android?.version.value ? android.version : (ios?.version ?? android?.version),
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

/** With what it was read from. */
export type AndroidApp = BuiltApp & { gradle?: GradleBuild; expo?: ExpoConfig };
export type IosApp = BuiltApp & { xcode?: XcodeBuild; expo?: ExpoConfig };

/** Native code is what gets built, also where a configuration stands beside it. */
export async function readAndroidApp(app: AppCode): Promise<AndroidApp | undefined> {
  const gradle = app.stack === 'ios-native' ? undefined : await readGradleBuild(app);
  if (gradle) return { ...(await filledIn(app, gradle)), gradle };
  return readConfigured(app, 'android');
}

export async function readIosApp(app: AppCode): Promise<IosApp | undefined> {
  const xcode = app.stack === 'android-native' ? undefined : await readXcodeBuild(app);
  if (xcode) return { ...(await filledIn(app, xcode)), xcode };
  return readConfigured(app, 'ios');
}

async function readConfigured(app: AppCode, system: 'android' | 'ios'): Promise<IosApp | undefined> {
  const expo = app.stack === 'expo' ? await findExpoConfig(app) : undefined;
  if (expo) return { ...builtByExpo(expo, system), expo };
  const file = 'pubspec.yaml';
  if (app.stack === 'flutter')
    return filledIn(app, { id: { file }, version: { file }, buildNumber: { file } });
  return app.stack === 'capacitor' ? readCapacitor(app) : undefined;
}

/** Flutter gives both systems the same version and number, unless a build spells out its own. */
async function filledIn(app: AppCode, { id, version, buildNumber }: BuiltApp): Promise<BuiltApp> {
  if (app.stack !== 'flutter') return { id, version, buildNumber };
  const file = 'pubspec.yaml';
  const shared = parsePubspecVersion((await readText(app, file)) ?? '');
  return {
    id,
    version: version.value ? version : { value: shared.version, file },
    buildNumber: buildNumber.value ? buildNumber : { value: shared.buildNumber, file },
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
