import { existsSync, globSync } from 'node:fs';
import { join, posix } from 'node:path';
import ignore, { type Ignore } from 'ignore';
import { parseJson } from '../../../common/formats/json-text.ts';
import { fieldOf } from '../../../shared/as-object.ts';
import { findFinishedSites, isFinishedSite } from './finished-sites.ts';
import { readForeignFileNow } from './read-foreign-file.ts';

const outputNames = ['dist', 'build', 'out', 'coverage', 'web-build'];
/** What says how something is built, and has the output beside it. */
const buildFiles = ['package.json', 'pubspec.yaml', 'build.gradle', 'build.gradle.kts', 'Podfile'];

/** Folders that a build fills anew, by their paths. */
export interface BuildOutput {
  has(path: string): boolean;
}

/** The output in a folder of code. Pages and scripts may lie in folders of the same names. */
export const findOutput = async (root: string): Promise<BuildOutput> =>
  outputIn(root, await findFinishedSites(root));

/** The same for those that lie in the folder itself. */
export async function outputAtTop(root: string): Promise<BuildOutput> {
  const isFinished = await isFinishedSite(root);
  return outputIn(root, () => isFinished);
}

function outputIn(root: string, isFinished: (path: string) => boolean): BuildOutput {
  const isIgnored = readIgnoreRules(root);
  const known = new Map<string, boolean>();

  function isOutput(path: string): boolean {
    const [folder, name] = [posix.dirname(path), posix.basename(path)];
    const isBuilt = folder === '.' || buildFiles.some((file) => existsSync(join(root, folder, file)));
    if (!isBuilt || isFinished(path) || runsInBuild(join(root, folder), name)) return false;
    // Rules that leave out other output mean to let this in.
    return isIgnored(path) || !outputNames.some((other) => isIgnored(posix.join(folder, other)));
  }

  return {
    has(path) {
      if (!outputNames.includes(posix.basename(path))) return false;
      const isKnown = known.get(path) ?? isOutput(path);
      known.set(path, isKnown);
      return isKnown;
    },
  };
}

/** The build begins with a script in there, or its configuration takes one from there. */
function runsInBuild(folder: string, name: string): boolean {
  const scripts = fieldOf(parseJson(readForeignFileNow(join(folder, 'package.json'))), 'scripts');
  const script = new RegExp(`(?<![\\w-])${name}/[^"'\\s]+\\.[cm]?[jt]s\\b`);
  const taken = new RegExp(`\\b(?:from|import|require)\\s*\\(?\\s*["']\\./${name}["'/]`);
  return (
    ['prebuild', 'build'].some((step) => script.test(String(fieldOf(scripts, step)))) ||
    globSync('*.config.{js,mjs,cjs,ts,mts,cts}', { cwd: folder }).some((file) =>
      taken.test(readForeignFileNow(join(folder, file))),
    )
  );
}

/** Tells what the project's own rules keep out of its versions. The innermost that speak of a folder decide. */
function readIgnoreRules(root: string): (path: string) => boolean {
  const known = new Map<string, Ignore>();
  function rulesIn(folder: string): Ignore {
    const rules = known.get(folder) ?? ignore().add(readForeignFileNow(join(root, folder, '.gitignore')));
    known.set(folder, rules);
    return rules;
  }
  return (path) => {
    for (let folder = posix.dirname(path); ; folder = posix.dirname(folder)) {
      const { ignored, unignored } = rulesIn(folder).test(`${posix.relative(folder, path)}/`);
      if (ignored || unignored || folder === '.') return ignored;
    }
  };
}
