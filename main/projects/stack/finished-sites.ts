import { basename, join } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import { detectStack, findAppRoots } from './app-roots.ts';
import { builtSiteDirs, detectWebProject, readPackageFile } from './web-project.ts';

/** Nothing builds it again: what looks like a build's output is a part of it, or all that there is. */
export async function isFinishedSite(folder: string): Promise<boolean> {
  const app = await detectStack(folder, '.');
  if (app) return app.webFramework === 'static';
  if ((await detectWebProject(folder))?.framework === 'static') return true;
  if (await readPackageFile(folder)) return false;
  const pages = builtSiteDirs.map((name) => pathExists(join(folder, name, 'index.html')));
  return (await Promise.all(pages)).includes(true);
}

/** The same for each path below a folder: the innermost of its apps decides, beside which a finished site may lie. */
export async function findFinishedSites(folder: string): Promise<(path: string) => boolean> {
  const isFinished = await isFinishedSite(folder);
  const apps = (await findAppRoots(folder)).filter(
    ({ appRoot }) => !builtSiteDirs.includes(basename(appRoot)),
  );
  return (path) => {
    const around = apps.findLast(({ appRoot }) => appRoot === '.' || path.startsWith(`${appRoot}/`));
    return around ? around.webFramework === 'static' : isFinished;
  };
}
