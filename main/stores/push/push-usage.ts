import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { isEnvFile } from '../../../common/files/names/variable-files.ts';
import { fieldOf } from '../../../shared/as-object.ts';
import type { PushKeyState } from '../../../shared/records/publishing/push-key.ts';
import { readAppJson } from '../../projects/records/app-json.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';
import { readPackageFile } from '../../projects/stack/web-project.ts';

const pushPackages = [
  'expo-notifications',
  'react-native-notifications',
  '@react-native-community/push-notification-ios',
];
const passedOver = /^(node_modules|\.git|ios|android|dist|build|out|\.next|\.expo|Pods|coverage|\.turbo)$/;
const searched = /\.(tsx?|[mc]?js|py|go|rb|java|kt|rs|php|cs|ya?ml|toml|md)$/;
const largestFile = 512 * 1024;

export async function usesPush(appDir: string): Promise<boolean> {
  const [manifest, appJson] = await Promise.all([readPackageFile(appDir), readAppJson(appDir)]);
  const plugins = fieldOf(appJson?.expo, 'plugins');
  return (
    pushPackages.some((name) => fieldOf(manifest?.dependencies, name) !== undefined) ||
    (Array.isArray(plugins) && plugins.some((plugin) => [plugin].flat()[0] === 'expo-notifications'))
  );
}

/** What stands before `APNS_KEY_P8` where the code first names it; null where it never does. */
export async function findApnsEnvPrefix(projectDir: string, maxFiles = 4000): Promise<string | null> {
  let read = 0;
  for await (const path of nearestFirst(projectDir)) {
    const found = await stat(path).catch(() => undefined);
    if (!found || found.size > largestFile) continue;
    if (read++ >= maxFiles) break;
    const named = /\b([A-Z][A-Z0-9_]*_)?APNS_KEY_P8\b/.exec(await readForeignFile(path));
    if (named) return named[1] ?? '';
  }
  return null;
}

async function* nearestFirst(root: string): AsyncGenerator<string> {
  const folders = [root];
  for (const folder of folders) {
    for (const entry of await readdir(folder, { withFileTypes: true }).catch(() => [])) {
      const { name } = entry;
      if (passedOver.test(name)) continue;
      if (entry.isFile() && (isEnvFile(name) || searched.test(name))) yield join(folder, name);
      if (entry.isDirectory() && (!name.startsWith('.') || name === '.github'))
        folders.push(join(folder, name));
    }
  }
}

export const envNamesFor = (prefix: string): PushKeyState['envNames'] => ({
  p8: `${prefix}APNS_KEY_P8`,
  keyId: `${prefix}APNS_KEY_ID`,
  teamId: `${prefix}APNS_TEAM_ID`,
  topic: `${prefix}APNS_TOPIC`,
});
