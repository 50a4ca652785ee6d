import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { contentTypeOf } from '../../common/files/names/content-type.ts';
import { collectFiles } from '../../common/files/walk-files.ts';
import { isImageType } from '../../shared/attachments.ts';
import type { LaunchFiles, LaunchImage } from '../../shared/records/project-files.ts';
import { safeProjectPath } from './project-path.ts';

const mostImages = 8;
const largestImage = 10 * 1024 * 1024;

const isImage = (path: string) => isImageType(contentTypeOf(path));
const digestOf = (data: Uint8Array) => createHash('sha256').update(data).digest('hex');

/** The SHA-256 digests of the icons that every new app begins with. */
export async function defaultIconDigests(templateRoot: string): Promise<ReadonlySet<string>> {
  const folder = join(templateRoot, 'mobile-expo', 'assets');
  const files = await collectFiles(folder, { include: isImage });
  return new Set(await Promise.all(files.map((file) => readFile(join(folder, file)).then(digestOf))));
}

/** An app's settings and the images asked for; those that can't be shown are left out. */
export async function readLaunchFiles(
  appDir: string,
  paths: readonly string[],
  defaults: ReadonlySet<string>,
): Promise<LaunchFiles> {
  const read = [...new Set(paths)].slice(0, mostImages).map(async (path) => {
    const image = await readImage(appDir, path, defaults).catch(() => undefined);
    return image ? [[path, image] as const] : [];
  });
  const images = Object.fromEntries((await Promise.all(read)).flat());
  return { appJson: await readSettings(appDir).catch(() => null), images };
}

async function readSettings(appDir: string): Promise<unknown> {
  const file = await safeProjectPath(appDir, 'app.json');
  return file && JSON.parse(await readFile(file, 'utf8'));
}

async function readImage(
  appDir: string,
  path: string,
  defaults: ReadonlySet<string>,
): Promise<LaunchImage | undefined> {
  const file = await safeProjectPath(appDir, path);
  if (!isImage(path) || !file) return undefined;
  const state = await stat(file);
  if (!state.isFile() || state.size > largestImage) return undefined;
  const data = new Uint8Array(await readFile(file));
  return { mime: contentTypeOf(path), data, isDefault: defaults.has(digestOf(data)) };
}
