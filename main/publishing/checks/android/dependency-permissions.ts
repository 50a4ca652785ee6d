import type { JsonObject } from '../../../../shared/as-object.ts';
import { dependencyNames } from '../../../projects/stack/app-files.ts';
import { pluginOptions } from '../../../projects/stack/names/expo-config.ts';
import { mediaPermissions } from '../../app-config/permission-names.ts';
import type { CheckContext } from '../check-context.ts';
import type { AndroidFacts } from './facts.ts';

const dependencyAndroidPermissions = new Map<string, readonly string[]>([
  ['expo-location', ['ACCESS_FINE_LOCATION', 'ACCESS_COARSE_LOCATION']],
  ['expo-contacts', ['READ_CONTACTS', 'WRITE_CONTACTS']],
  ['expo-media-library', mediaPermissions],
  ['react-native-contacts', ['READ_CONTACTS']],
  ['@react-native-community/geolocation', ['ACCESS_FINE_LOCATION']],
  ['react-native-geolocation-service', ['ACCESS_FINE_LOCATION']],
  ['react-native-get-sms-android', ['READ_SMS']],
  ['react-native-call-log', ['READ_CALL_LOG']],
  ['geolocator', ['ACCESS_FINE_LOCATION']],
  ['location', ['ACCESS_FINE_LOCATION']],
  ['contacts_service', ['READ_CONTACTS']],
  ['flutter_contacts', ['READ_CONTACTS']],
  ['telephony', ['READ_SMS', 'SEND_SMS']],
  ['@capacitor/geolocation', ['ACCESS_FINE_LOCATION']],
  ['@capacitor-community/contacts', ['READ_CONTACTS']],
]);

function permissionsOf(dependency: string, options: JsonObject = {}): readonly string[] {
  const usual = dependencyAndroidPermissions.get(dependency) ?? [];
  const granular = options.granularPermissions;
  if (dependency === 'expo-media-library' && Array.isArray(granular)) {
    return usual.filter((name) => granular.includes(name === 'READ_MEDIA_IMAGES' ? 'photo' : 'video'));
  }
  if (dependency !== 'expo-location') return usual;
  if (options.isAndroidBackgroundLocationEnabled === true) {
    return [...usual, 'ACCESS_BACKGROUND_LOCATION', 'FOREGROUND_SERVICE_LOCATION'];
  }
  return options.isAndroidForegroundServiceEnabled === true
    ? [...usual, 'FOREGROUND_SERVICE_LOCATION']
    : usual;
}

/** What an app's packages add to its build, as far as their plugins' options leave it. */
async function dependencyPermissions(context: CheckContext, config: JsonObject = {}) {
  const rows = [...(await dependencyNames(context))].map((name) => ({
    name,
    added: permissionsOf(name, pluginOptions(config, name)),
  }));
  const withMedia = rows.filter(({ added }) => added.some((name) => mediaPermissions.includes(name)));
  return { added: rows.flatMap(({ added }) => added), mediaFrom: withMedia.map(({ name }) => name) };
}

/** The permissions that reach the build: the app's own and its packages', without those it blocks. */
export async function permissionFacts(
  context: CheckContext,
  { requested, blocked }: { requested: string[]; blocked: string[] },
  config?: JsonObject,
): Promise<Pick<AndroidFacts, 'permissions' | 'blocked' | 'mediaFrom'>> {
  const { added, mediaFrom } = await dependencyPermissions(context, config);
  const permissions = [...new Set([...requested, ...added])].filter((name) => !blocked.includes(name));
  return { permissions, blocked, mediaFrom };
}
