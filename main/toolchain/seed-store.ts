import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { cp, mkdir, readdir, readFile, rm, rmdir, stat, writeFile } from 'node:fs/promises';
import { dirname, join, relative } from 'node:path';
import { folderOfThisRun } from '../../common/files/folder-of-this-run.ts';
import { pathExists } from '../../common/files/walk-files.ts';
import { renameOver } from '../../common/files/writing/replace-file.ts';

/** Names, inside the store, the seed that it was last filled from. */
const seedStampFile = '.tova-seed';

export interface SeedFreshness {
  /** Names the seed; empty for one that is a folder. */
  stamp: string;
  /** The store holds what the seed has. */
  fresh: boolean;
}

export async function seedFreshness(
  store: string,
  archive: string | undefined,
  lockFile: string,
): Promise<SeedFreshness> {
  const had = await pathExists(store);
  if (!archive) return { stamp: '', fresh: had };
  const stamp = await seedStamp(archive, lockFile);
  const filledFrom = await readFile(join(store, seedStampFile), 'utf8').catch(() => '');
  return { stamp, fresh: had && filledFrom.trim() === stamp };
}

async function seedStamp(archive: string, lockFile: string): Promise<string> {
  try {
    return createHash('sha1')
      .update(await readFile(lockFile))
      .digest('hex');
  } catch {
    return `size:${(await stat(archive)).size}`;
  }
}

export const writeSeedStamp = (store: string, stamp: string): Promise<void> =>
  writeFile(join(store, seedStampFile), `${stamp}\n`);

/** Unpacks the seed beside the store and then puts it in place, or adds it to what the store holds by then. */
export async function extractSeedArchive(
  archive: string,
  store: string,
  onPercent: (percent: number) => void,
): Promise<void> {
  const { extract } = await import('tar');
  await fillBeside(store, (partial) =>
    extract({ input: readTelling(archive, onPercent), cwd: partial, strip: 1, strict: true }),
  );
  onPercent(100);
}

async function* readTelling(path: string, onPercent: (percent: number) => void): AsyncGenerator<Uint8Array> {
  const { size } = await stat(path);
  let read = 0;
  let told = -1;
  for await (const chunk of createReadStream(path, { highWaterMark: 256 * 1024 })) {
    yield chunk;
    read += chunk.length;
    const percent = Math.min(99, Math.floor((read / size) * 100));
    if (percent === told) continue;
    told = percent;
    onPercent(percent);
  }
}

export const copySeedFolder = (seed: string, store: string): Promise<void> =>
  fillBeside(store, (partial) => cp(seed, partial, { recursive: true }));

/** Another Tova may be filling the same store. */
async function fillBeside(store: string, fill: (partial: string) => Promise<void>): Promise<void> {
  const partial = await folderOfThisRun(`${store}.partial`);
  try {
    await mkdir(partial, { recursive: true });
    await fill(partial);
    if (!(await isPlaced(partial, store))) await mergeSeedStore(partial, store);
  } finally {
    await rm(partial, { recursive: true, force: true });
    await rmdir(dirname(partial)).catch(() => {}); // holds what others fill
  }
}

/** Moves the folder to where none is yet. */
async function isPlaced(folder: string, target: string): Promise<boolean> {
  if (await pathExists(target)) return false;
  try {
    await renameOver(folder, target);
    return true;
  } catch (error) {
    if (await pathExists(target)) return false;
    throw error;
  }
}

/** Adds what the store lacks, or what a power cut has emptied there; nothing else that it holds is replaced. */
export async function mergeSeedStore(from: string, to: string): Promise<void> {
  const isMissing = (path: string) =>
    stat(join(to, path)).then(
      (there) => there.isDirectory() || there.size === 0,
      () => true,
    );
  const versions = (await readdir(from)).filter((name) => /^v\d+$/.test(name));
  const shared: string[] = [];
  for (const version of versions) {
    const database = join(version, 'index.db');
    if ((await pathExists(join(from, database))) && !(await isMissing(database))) shared.push(database);
  }
  await cp(from, to, { recursive: true, filter: (source) => isMissing(relative(from, source)) });
  // Last, so that the index never names a file that isn't there yet.
  for (const database of shared) await mergeIndex(join(from, database), join(to, database));
}

async function mergeIndex(from: string, to: string): Promise<void> {
  const { DatabaseSync } = await import('node:sqlite');
  const index = new DatabaseSync(to);
  try {
    index.exec('PRAGMA busy_timeout = 10000');
    index.prepare('ATTACH DATABASE ? AS seed').run(from);
    index.exec('INSERT OR IGNORE INTO main.package_index SELECT * FROM seed.package_index');
    index.exec('DETACH DATABASE seed');
  } finally {
    index.close();
  }
}
