import { createHash, randomUUID } from 'node:crypto';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { ArchiveError, unpackedPath } from '../../../common/archives/unpack.ts';
import { pathExists } from '../../../common/files/walk-files.ts';
import { asObject, fieldOf, type JsonObject } from '../../../shared/as-object.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { Cloud } from '../cloud.ts';
import { textOf } from '../http/router.ts';
import { unpackArchive } from '../uploads/unpack-archive.ts';

/** What a build learns from the uploaded project. */
export interface ProjectFacts {
  files: number;
  version?: string;
  identifier?: string;
  /** Changes with whatever an update can't bring to an installed app. */
  fingerprint: string;
  /** Why no tool could build it. */
  fault?: string;
}

export interface ProjectOrder {
  platform: StorePlatform;
  stack: string;
  /** The app's folder inside the archive. */
  projectDir: string;
}

/** By stack, the files of which a project needs one. */
export const stackFiles = new Map([
  ['webview', ['package.json']],
  ['expo', ['package.json']],
  ['react-native', ['package.json']],
  ['capacitor', ['package.json']],
  ['flutter', ['pubspec.yaml']],
  ['gradle', ['settings.gradle', 'settings.gradle.kts', 'build.gradle', 'build.gradle.kts']],
]);

/** Unpacks an upload for as long as it takes to read it. */
export async function readProject(
  cloud: Cloud,
  appId: string,
  uploadId: unknown,
  order: ProjectOrder,
): Promise<ProjectFacts> {
  const work = join(cloud.folder, 'building', randomUUID());
  const [archive, folder] = [join(work, 'upload.tar.gz'), join(work, 'project')];
  try {
    await cloud.uploads.take(appId, uploadId, archive);
    const files = await unpackArchive(archive, folder);
    return { files, ...(await factsOf(folder, order).catch(asFault)) };
  } finally {
    await rm(work, { recursive: true, force: true });
  }
}

function asFault(error: unknown) {
  if (!(error instanceof ArchiveError || error instanceof SyntaxError)) throw error;
  return { fingerprint: '', fault: `${error.name}: ${error.message}` };
}

async function factsOf(folder: string, { platform, stack, projectDir }: ProjectOrder) {
  const inApp = (name: string) => unpackedPath(folder, join(projectDir, name));
  const needed = stackFiles.get(stack) ?? [];
  const found = await Promise.all(needed.map((name) => pathExists(inApp(name))));
  if (!found.includes(true)) return { fingerprint: '', fault: `${needed[0]} is missing` };

  const { dependencies } = await readJson(inApp('package.json'));
  const expo = asObject((await readJson(inApp('app.json'))).expo) ?? {};
  const native = JSON.stringify([dependencies, expo.plugins, expo[platform]]);
  return {
    version: textOf(expo.version) || undefined,
    identifier:
      textOf(fieldOf(expo[platform], platform === 'ios' ? 'bundleIdentifier' : 'package')) || undefined,
    fingerprint: createHash('sha1').update(native).digest('hex'),
  };
}

async function readJson(path: string): Promise<JsonObject> {
  return asObject(JSON.parse(await readFile(path, 'utf8').catch(() => '{}'))) ?? {};
}
