import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import type { Git } from '../../git/git.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';

/** The files that say what an app is made of. */
export const configFiles = { pkg: 'package.json', app: 'app.json', eas: 'eas.json' } as const;

/** Their texts; null for one that is missing. */
export type ConfigSnapshot = Record<keyof typeof configFiles, string | null>;

async function snapshotBy(read: (name: string) => Promise<string | null>): Promise<ConfigSnapshot> {
  const [pkg, app, eas] = await Promise.all(Object.values(configFiles).map(read));
  return { pkg: pkg || null, app: app || null, eas: eas || null };
}

export const currentSnapshot = (dir: string): Promise<ConfigSnapshot> =>
  snapshotBy((name) => readForeignFile(dir, name));

export const snapshotAt = (git: Git, dir: string, sha: string): Promise<ConfigSnapshot> =>
  snapshotBy((name) => git.readFileAtCommit(dir, sha, name));

export async function writeChanges(
  dir: string,
  current: ConfigSnapshot,
  planned: ConfigSnapshot,
): Promise<void> {
  for (const key of ['pkg', 'app', 'eas'] as const) {
    const text = planned[key];
    if (text !== null && text !== current[key]) await replaceFile(join(dir, configFiles[key]), text);
  }
}
