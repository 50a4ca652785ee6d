import { chmod, copyFile, link, mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { isFolder, pathExists, walkDir } from '../../../common/files/walk-files.ts';
import { errorCode, renameOver } from '../../../common/files/writing/replace-file.ts';

const keptIn = (root: string) => join(root, '.kept-versions');
const keptOf = (projectDir: string) => join(keptIn(dirname(projectDir)), basename(projectDir));

/**
 * To copy all versions before each program would take too long. But git names its objects after their content and never
 * changes one, so a second name beside the projects is enough, and is there for the next program, too.
 */
const isObject = (path: string) => /objects\/.*[0-9a-f]{38}/.test(path);
/** A `.git` that lacks it isn't the one from before the program. */
const mark = 'velmora-kept';
/** Kept last and let go first, when no program is at work: without it there is nothing to put back. */
const head = 'HEAD';

export async function keepVersions(projectDir: string): Promise<void> {
  const [git, kept] = [join(projectDir, '.git'), keptOf(projectDir)];
  const [now, before] = await Promise.all([git, kept].map(filesIn));
  if (!now?.includes(head)) return;
  const [there, known] = [new Set(now), new Set(before)];
  // Else a program is at work, and may be taking away just now what is still kept.
  const gone = known.has(head) ? [] : [...known].filter((path) => !there.has(path));
  await Promise.all(gone.map((path) => rm(join(kept, path), { force: true })));
  const isNews = (path: string) => !isObject(path) || !known.has(path);
  const news = now.filter((path) => isNews(path) && path !== head && !path.endsWith('.lock'));
  await placeAll(news, git, kept);
  await writeFile(join(git, mark), '');
  await placeAll([head], git, kept);
}

/**
 * Answers whether a program had taken them away. Of a new `.git` that it has made the files lie in the folder, and the
 * commits stay among the objects.
 */
export async function putBackVersions(projectDir: string): Promise<boolean> {
  const [git, kept] = [join(projectDir, '.git'), keptOf(projectDir)];
  if (!(await pathExists(join(kept, head))) || (await pathExists(join(git, mark)))) return false;
  await placeAll((await filesIn(git)).filter(isObject), git, kept);
  await rm(git, { recursive: true, force: true, maxRetries: 5 });
  await mkdir(projectDir, { recursive: true });
  // Empty where git has packed everything, and without it none takes the folder for a repository.
  await mkdir(join(kept, 'refs'), { recursive: true });
  await renameOver(kept, git);
  return true;
}

export const letVersionsGo = (projectDir: string): Promise<void> =>
  rm(join(keptOf(projectDir), head), { force: true });

export const clearVersions = (projectDir: string): Promise<void> =>
  rm(keptOf(projectDir), { recursive: true, force: true, maxRetries: 5 });

/** Where a person has taken the folder away, nothing is to be left of it. */
export async function clearLeftVersions(root: string): Promise<void> {
  const dirs = (await readdir(keptIn(root)).catch(() => [])).map((name) => join(root, name));
  for (const dir of dirs) if (!(await isFolder(dir))) await clearVersions(dir);
}

/**
 * There may be ten thousands of objects, and each program waits for this: of their folders only the names are read. Some
 * tools of git also have sockets beside them, which nobody can copy.
 */
async function filesIn(dir: string): Promise<string[]> {
  const namesIn = (path: string) => readdir(join(dir, path)).catch(() => []);
  const folders = (await namesIn('objects'))
    .filter((name) => name.length === 2)
    .map((name) => `objects/${name}`);
  const objects = folders.map(async (path) => (await namesIn(path)).map((name) => `${path}/${name}`));
  const found = (await Promise.all(objects)).flat();
  for await (const { rel, isFile } of walkDir(dir, { ignorePaths: new Set(folders) }))
    if (isFile) found.push(rel);
  return found;
}

/** Git may take some files away meanwhile, and those that are there are the same. */
async function placeAll(paths: readonly string[], from: string, to: string): Promise<void> {
  await Promise.all([...new Set(paths.map(dirname))].map((dir) => mkdir(join(to, dir), { recursive: true })));
  const place = async (path: string) => {
    const [source, target] = [join(from, path), join(to, path)];
    if (isObject(path)) return link(source, target);
    // Some files of git are read-only, and so is their earlier copy.
    await chmod(target, 0o600).catch(() => {});
    return copyFile(source, target);
  };
  const isFine = (error: unknown) => ['ENOENT', 'EEXIST'].includes(errorCode(error) ?? '');
  await Promise.all(
    paths.map((path) =>
      place(path).catch((error: unknown) => {
        if (!isFine(error)) throw error;
      }),
    ),
  );
}
