import { existsSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { isBelow } from '../../common/files/path-inside.ts';
import { runProgram } from '../../common/processes/run-program.ts';
import { startAlone } from '../system/start-alone.ts';
import { scriptAfterExit } from './after-exit.ts';

const applicationsFolder = '/Applications';

/** The macOS bundle that a program's folder lies in. */
export function applicationBundle(
  program: string,
): { path: string; inApplicationsFolder: boolean } | undefined {
  const path = program.match(/^(.*?\.app)\/Contents\//)?.[1];
  if (!path) return undefined;
  const inApplicationsFolder = [applicationsFolder, join(homedir(), 'Applications')].some((folder) =>
    isBelow(folder, path),
  );
  return { path, inApplicationsFolder };
}

/** Puts a copy there whole or not at all, and starts it once this process has gone. */
export async function moveToApplicationsFolder(bundle: string): Promise<void> {
  const target = join(applicationsFolder, basename(bundle));
  const beside = `${target}.new`;
  const old = `${target}.old`;
  await rm(beside, { recursive: true, force: true });
  // With the mark of a download, macOS would run the copy from a read-only place of its own.
  const { code, output } = await runProgram('ditto', ['--noqtn', bundle, beside]);
  if (code !== 0) {
    await rm(beside, { recursive: true, force: true });
    throw new Error(`The application can't be copied to ${applicationsFolder}: ${output}`);
  }
  await rm(old, { recursive: true, force: true });
  if (existsSync(target)) await rename(target, old);
  await rename(beside, target);
  await rm(old, { recursive: true, force: true });
  // The place it came from may be a read-only disk image; then it stays.
  void startAlone(scriptAfterExit(process.pid, 'rm -rf "$2"; open "$3"', [bundle, target]));
}
