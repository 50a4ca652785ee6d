import { lstat, open, readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import { parseObject } from '../../../common/formats/json-text.ts';
import { asObject, fieldOf, type JsonObject } from '../../../shared/as-object.ts';
import { isLeftOutOfGit } from './left-out-of-git.ts';
import { readForeignFile } from './read-foreign-file.ts';

/** The files of an app that are read by name, each path relative to its folder. What can't be read is absent. */

/** An app whose code is being read. */
export interface AppCode {
  /** Its folder. */
  root: string;
  stack: string;
  /** Manifests that are there but can't be read. They count as absent. */
  broken: Set<string>;
}

const stateOf = ({ root }: Pick<AppCode, 'root'>, path: string) =>
  stat(join(root, path)).catch(() => undefined);

export async function readText(app: AppCode, path: string): Promise<string | null> {
  const state = await stateOf(app, path);
  if (!state?.isFile()) return null;
  return state.size === 0 ? '' : (await readForeignFile(app.root, path)) || null;
}

/** A file that says what the app is. One that is there but makes no sense is noted as broken. */
export async function readManifest<T>(
  app: AppCode,
  path: string,
  parse: (text: string) => T | null,
): Promise<T | null> {
  const text = await readText(app, path);
  const parsed = text === null ? null : parse(text.replace(/^\ufeff/, ''));
  if (parsed === null && (await lstat(join(app.root, path)).catch(() => undefined))) app.broken.add(path);
  return parsed;
}

export const readJson = (app: AppCode, path: string): Promise<JsonObject | null> =>
  readManifest(app, path, parseObject);

/** Without its comments; null unless the outermost element is closed. */
export const readXml = (app: AppCode, path: string, element: string): Promise<string | null> =>
  readManifest(app, path, (text) => {
    const xml = text.replace(/<!--[\s\S]*?(?:-->|$)/g, '');
    return new RegExp(`</${element}\\s*>|<${element}\\b[^<>]*/>`).test(xml) ? xml : null;
  });

/** The first bytes of a file, however large it is. */
export async function readBytes(app: Pick<AppCode, 'root'>, path: string, count: number) {
  if (!(await stateOf(app, path))?.isFile()) return null;
  try {
    await using file = await open(join(app.root, path));
    const { buffer, bytesRead } = await file.read(Buffer.alloc(count));
    return buffer.subarray(0, bytesRead);
  } catch {
    return null;
  }
}

export const exists = ({ root }: AppCode, path: string): Promise<boolean> => pathExists(join(root, path));

export async function firstExisting(app: AppCode, paths: readonly string[]): Promise<string | null> {
  for (const path of paths) if (await exists(app, path)) return path;
  return null;
}

/** Expo makes native code that is kept out of the versions anew for each build, and what lies here may be old. */
export const isMadeAnew = ({ root, stack }: AppCode, folder: 'android' | 'ios'): boolean =>
  stack === 'expo' && isLeftOutOfGit(join(root, folder), 'folder');

export const listDir = ({ root }: Pick<AppCode, 'root'>, path: string): Promise<string[]> =>
  readdir(join(root, path)).catch(() => []);

export async function dependencyNames(app: AppCode): Promise<ReadonlySet<string>> {
  const [pack, pubspec] = await Promise.all([
    readJson(app, 'package.json'),
    readManifest(app, 'pubspec.yaml', (text) => text),
  ]);
  const listed = (field: string) => Object.keys(asObject(fieldOf(pack, field)) ?? {});
  const dart = pubspec?.match(/(?<=^ {2})[a-z0-9_]+(?=:)/gm) ?? [];
  return new Set([...listed('dependencies'), ...listed('devDependencies'), ...dart]);
}
