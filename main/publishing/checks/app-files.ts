import { lstat, open, readdir, stat } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import { parseObject } from '../../../common/formats/json-text.ts';
import { asObject, fieldOf, type JsonObject } from '../../../shared/as-object.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';
import type { CheckContext } from './check-context.ts';

/** The files that checks read by name, each path relative to the app's folder. What can't be read is absent. */

const stateOf = ({ root }: CheckContext, path: string) => stat(join(root, path)).catch(() => undefined);

export async function readText(context: CheckContext, path: string): Promise<string | null> {
  const state = await stateOf(context, path);
  if (!state?.isFile()) return null;
  return state.size === 0 ? '' : (await readForeignFile(context.root, path)) || null;
}

/** A file that says what the app is. One that is there but makes no sense is noted as broken. */
export async function readManifest<T>(
  context: CheckContext,
  path: string,
  parse: (text: string) => T | null,
): Promise<T | null> {
  const text = await readText(context, path);
  const parsed = text === null ? null : parse(text.replace(/^\ufeff/, ''));
  if (parsed === null && (await lstat(join(context.root, path)).catch(() => undefined)))
    context.broken.add(path);
  return parsed;
}

export const readJson = (context: CheckContext, path: string): Promise<JsonObject | null> =>
  readManifest(context, path, parseObject);

/** Without its comments; null unless the outermost element is closed. */
export const readXml = (context: CheckContext, path: string, element: string): Promise<string | null> =>
  readManifest(context, path, (text) => {
    const xml = text.replace(/<!--[\s\S]*?(?:-->|$)/g, '');
    return new RegExp(`</${element}\\s*>|<${element}\\b[^<>]*/>`).test(xml) ? xml : null;
  });

/** The first bytes of a file, however large it is. */
export async function readBytes(context: CheckContext, path: string, count: number): Promise<Buffer | null> {
  if (!(await stateOf(context, path))?.isFile()) return null;
  try {
    await using file = await open(join(context.root, path));
    const { buffer, bytesRead } = await file.read(Buffer.alloc(count));
    return buffer.subarray(0, bytesRead);
  } catch {
    return null;
  }
}

export const exists = ({ root }: CheckContext, path: string): Promise<boolean> =>
  pathExists(join(root, path));

export async function firstExisting(context: CheckContext, paths: readonly string[]): Promise<string | null> {
  for (const path of paths) if (await exists(context, path)) return path;
  return null;
}

/** Expo makes native code that is kept out of the versions anew for each build, and what lies here may be old. */
export async function isMadeAnew(context: CheckContext, folder: 'android' | 'ios'): Promise<boolean> {
  const ignored = context.stack === 'expo' ? await readText(context, '.gitignore') : null;
  return new RegExp(`^/?${folder}/?\\s*$`, 'm').test(ignored ?? '');
}

export const listDir = ({ root }: CheckContext, path: string): Promise<string[]> =>
  readdir(join(root, path)).catch(() => []);

/** As the person and the agent know a file: from the project folder. */
export const displayPath = ({ dir, root }: CheckContext, path: string): string =>
  relative(dir, join(root, path)).replaceAll(sep, '/');

export async function dependencyNames(context: CheckContext): Promise<ReadonlySet<string>> {
  const [pack, pubspec] = await Promise.all([
    readJson(context, 'package.json'),
    readManifest(context, 'pubspec.yaml', (text) => text),
  ]);
  const listed = (field: string) => Object.keys(asObject(fieldOf(pack, field)) ?? {});
  const dart = pubspec?.match(/(?<=^ {2})[a-z0-9_]+(?=:)/gm) ?? [];
  return new Set([...listed('dependencies'), ...listed('devDependencies'), ...dart]);
}
