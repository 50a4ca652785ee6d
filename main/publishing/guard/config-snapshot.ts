import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';

/** The texts of the files that say what an app is made of; null for one that is missing. */
export type ConfigSnapshot = Record<'pkg' | 'app' | 'eas', string | null>;

export const configFiles = ['package.json', 'app.json', 'eas.json'] as const;

/** From texts in the order of `configFiles`. */
export const snapshotOf = ([pkg, app, eas]: readonly (string | null)[]): ConfigSnapshot => ({
  pkg: pkg || null,
  app: app || null,
  eas: eas || null,
});

export const readSnapshot = async (dir: string): Promise<ConfigSnapshot> =>
  snapshotOf(await Promise.all(configFiles.map((name) => readForeignFile(dir, name))));

export async function writeChanges(
  dir: string,
  current: ConfigSnapshot,
  planned: ConfigSnapshot,
): Promise<void> {
  const files = [
    ['package.json', current.pkg, planned.pkg],
    ['app.json', current.app, planned.app],
    ['eas.json', current.eas, planned.eas],
  ] as const;
  for (const [name, before, text] of files) {
    if (text !== null && text !== before) await replaceFile(join(dir, name), text);
  }
}
