import { existsSync } from 'node:fs';
import { basename, dirname, join, relative, sep } from 'node:path';
import ignore from 'ignore';
import { builtSiteFolders, outputFolders } from '../../../common/files/names/tool-folders.ts';
import { pathExists } from '../../../common/files/walk-files.ts';
import { detectKind } from './app-roots.ts';
import { readForeignFileNow } from './read-foreign-file.ts';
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
      outputFolders.includes(basename(path)) && !ofSite.includes(path) && isLeftOutOfGit(join(root, path)),
  };
}

/** As git reads the rules, up to the top of the repository: the innermost that speak of a folder decide. */
function isLeftOutOfGit(path: string): boolean {
  for (let folder = dirname(path); ; folder = dirname(folder)) {
    const rules = ignore().add(readForeignFileNow(join(folder, '.gitignore')));
    const { ignored, unignored } = rules.test(`${relative(folder, path).split(sep).join('/')}/`);
    const isTop = existsSync(join(folder, '.git')) || folder === dirname(folder);
    if (ignored || unignored || isTop) return ignored;
  }
}
