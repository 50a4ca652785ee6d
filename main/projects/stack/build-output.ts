import { basename, join } from 'node:path';
import { builtSiteFolders, outputFolders } from '../../../common/files/names/tool-folders.ts';
import { pathExists } from '../../../common/files/walk-files.ts';
import { detectKind } from './app-roots.ts';
import { isLeftOutOfGit } from './left-out-of-git.ts';
import { readPackageFile } from './web-project.ts';

/** Whether nobody builds a website: its pages are plain, or there is nothing but built ones. */
export async function isFinishedSite(folder: string): Promise<boolean> {
  const app = await detectKind(folder, '.');
  if (app && app.webFramework !== 'static') return false;
  const pages = builtSiteFolders.map((name) => pathExists(join(folder, name, 'index.html')));
  const isBuilt = (await Promise.all(pages)).includes(true);
  return isBuilt ? !(await readPackageFile(folder))?.scripts?.build : app !== undefined;
}

/**
 * The folders that hold what a build has made: those that are called so and that git is told to leave out. All that
 * lies in a finished site belongs to it.
 */
export async function findOutput(root: string): Promise<Pick<ReadonlySet<string>, 'has'>> {
  const ofSite = (await isFinishedSite(root)) ? outputFolders : [];
  return {
    has: (path) =>
      outputFolders.includes(basename(path)) &&
      !ofSite.includes(path) &&
      isLeftOutOfGit(join(root, path), 'folder'),
  };
}
