import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { textsOf } from '../../../common/formats/json-shape.ts';
import { parseObject } from '../../../common/formats/json-text.ts';
import { readForeignFile } from '../stack/read-foreign-file.ts';
import { type LoggedRun, runForProject } from './run-logged.ts';

/**
 * Some packages fetch or compile a part of theirs by a script of their own, which pnpm leaves out when it installs them.
 * Runs those that are still due, each by itself, so that one that fails keeps nothing from the others. Answers the
 * packages whose script has failed; it runs again only when asked, as a website may do without for good.
 */
export async function runInstallScripts(pnpmBin: string, run: LoggedRun, again = false): Promise<string[]> {
  const due = await packagesDue(run.cwd);
  if (due.length === 0) return [];
  const file = join(run.cwd, 'node_modules', '.failed-scripts.json');
  const failedBefore = again ? [] : textsOf(parseObject(await readForeignFile(file))?.packages);
  const failed = due.filter((entry) => failedBefore.includes(entry));
  const env = {
    ...run.env,
    pnpm_config_dangerously_allow_all_builds: 'true',
    // Checking the list of versions once more would wait for the network.
    pnpm_config_trust_lockfile: 'true',
  };
  for (const entry of due.filter((it) => !failed.includes(it))) {
    const { code } = await runForProject(pnpmBin, ['rebuild', nameIn(entry)], { ...run, env });
    if (run.signal?.aborted) break;
    if (code !== 0) failed.push(entry);
  }
  await replaceFile(file, JSON.stringify({ packages: failed }));
  return failed.map(nameIn);
}

/** As in `@scope/name@1.0.0`. */
const nameIn = (entry: string) => entry.slice(0, entry.indexOf('@', 1));

/** pnpm forgets all that it has left out once one script has run, but strikes off one by one what it calls pending. */
async function packagesDue(folder: string): Promise<string[]> {
  const file = join(folder, 'node_modules', '.modules.yaml');
  const notes = parseObject(await readForeignFile(file));
  const due = [...new Set([...textsOf(notes?.pendingBuilds), ...textsOf(notes?.ignoredBuilds)])];
  if (textsOf(notes?.ignoredBuilds).length > 0)
    await replaceFile(file, JSON.stringify({ ...notes, pendingBuilds: due, ignoredBuilds: undefined }));
  return due;
}
