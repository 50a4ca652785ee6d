import { textsOf } from '../../../../common/formats/json-shape.ts';
import { asObject, fieldOf, type JsonObject } from '../../../../shared/as-object.ts';
import { exists, readJson, readText } from '../../../projects/stack/app-files.ts';
import {
  type ExpoConfig,
  firstSaid,
  inFile,
  inScript,
  numberIn,
  pluginOptions,
  textIn,
} from '../../../projects/stack/names/expo-config.ts';
import { shortPermission } from '../../app-config/permission-names.ts';
import type { CheckContext } from '../check-context.ts';
import { permissionFacts } from './dependency-permissions.ts';
import type { AndroidFacts, BuildFacts } from './facts.ts';

/** The target SDK that each major version of the Expo SDK builds with. */
const expoSdkTargetSdk: Record<number, number> = {
  49: 33,
  50: 34,
  51: 34,
  52: 35,
  53: 35,
  54: 36,
  55: 36,
  56: 36,
  57: 36,
  58: 36,
};
const newestKnownSdk = Math.max(...Object.keys(expoSdkTargetSdk).map(Number));

export async function expoFacts(context: CheckContext, expo: ExpoConfig): Promise<BuildFacts> {
  const { file, config } = expo;
  const android = asObject(config.android) ?? {};
  const properties = asObject(pluginOptions(config, 'expo-build-properties')?.android) ?? {};
  const icon = firstSaid(
    expo,
    inScript(expo, 'foregroundImage'),
    inFile(expo, fieldOf(android.adaptiveIcon, 'foregroundImage')),
    inFile(expo, android.icon),
    inScript(expo, 'icon'),
    inFile(expo, config.icon),
  );
  const requested = textsOf(android.permissions).map(shortPermission);
  const blocked = textsOf(android.blockedPermissions).map(shortPermission);
  return {
    ...(await targetSdkOf(context, properties)),
    targetSdkFile: file,
    ...(await permissionFacts(context, { requested, blocked }, config)),
    permissionFile: file,
    hasInternet: true,
    cleartextAllowed: properties.usesCleartextTraffic === true,
    icons: {
      missing: icon.value && (await exists(context, icon.value)) ? [] : [icon.value ?? 'expo.icon'],
      by: icon.by,
      files: [icon.file],
    },
  };
}

async function targetSdkOf(
  context: CheckContext,
  properties: JsonObject,
): Promise<Pick<AndroidFacts, 'targetSdk' | 'targetSdkBy'>> {
  const chosen = numberIn(properties.targetSdkVersion);
  if (chosen) return { targetSdk: chosen, targetSdkBy: 'expo-build-properties' };
  const versions = await readText(context, 'node_modules/react-native/gradle/libs.versions.toml');
  const installed = numberIn(versions?.match(/^targetSdk\s*=\s*"(\d+)"/m)?.[1]);
  if (installed) return { targetSdk: installed, targetSdkBy: 'react-native' };
  const range = textIn(fieldOf((await readJson(context, 'package.json'))?.dependencies, 'expo'));
  const major = numberIn(range?.match(/\d+/)?.[0]);
  if (major === undefined) return { targetSdkBy: 'Expo SDK ?' };
  return {
    targetSdk: expoSdkTargetSdk[Math.min(major, newestKnownSdk)],
    targetSdkBy: `Expo SDK ${major}${major > newestKnownSdk ? ' ≈' : ''}`,
  };
}
