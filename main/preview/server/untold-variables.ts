import { collectFiles } from '../../../common/files/walk-files.ts';
import { inParallel } from '../../../common/waiting/in-parallel.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';
import { notSourceDirs } from '../../projects/stack/web-project.ts';

const walk = {
  ignoreDirs: notSourceDirs,
  skipDotDirs: true,
  skipSymlinks: true,
  include: (name: string) => /\.([cm]?[jt]sx?|vue|svelte|astro)$/.test(name),
  maxFiles: 1000,
};
const addressUntold =
  /\benv\.(\w+)\s*(?:\|\||\?\?)\s*(["'`])(http:\/\/(?:localhost|127\.0\.0\.1):\d+[^"'`$\s]*)\2/g;

/** Which addresses of this computer a product's code takes for variables that aren't set: `env.SITE_URL ?? 'http://…'`. */
export async function untoldVariables(folder: string): Promise<Map<string, string>> {
  const found = new Map<string, string>();
  await inParallel(await collectFiles(folder, walk), 32, async (file) => {
    for (const [, name = '', , address = ''] of (await readForeignFile(folder, file)).matchAll(addressUntold))
      found.set(name, address);
  });
  return found;
}
