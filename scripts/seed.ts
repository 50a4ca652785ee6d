// Makes `runtime/`: the Node.js and pnpm that projects run with, and a filled package store from which a new website
// installs without the network. Does only what is missing.
import { createHash } from 'node:crypto';
import { copyFile, cp, link, mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { folderOfThisRun } from '../common/files/folder-of-this-run.ts';
import { pathExists } from '../common/files/walk-files.ts';
import { renameOver } from '../common/files/writing/replace-file.ts';
import { runProgram } from '../common/processes/run-program.ts';
import { changePath } from '../main/toolchain/child-environment.ts';
import { bundledTools } from '../main/toolchain/find-tools.ts';

const root = dirname(import.meta.dirname);
const runtime = join(root, 'runtime');
const archive = join(runtime, 'pnpm-store.tgz');
const stampFile = join(runtime, 'pnpm-store.stamp');
const template = join(root, 'packages/templates/web-next');

const say = (line: string) => console.log(`[seed] ${line}`);

const system = `${process.platform === 'win32' ? 'win' : process.platform}-${process.arch}`;

/** The installed packages that may hold the programs. */
export const toolPackages = {
  node: [`node-${system}`, `node-bin-${system}`],
  pnpm: [`@pnpm/exe.${process.platform}-${process.arch}`],
};

/** Quick, and needed before the first project; so it is done before the application starts. */
export async function placeTools(): Promise<void> {
  const { nodeBin, pnpmBin } = bundledTools(runtime);
  const ending = process.platform === 'win32' ? '.exe' : '';
  await mkdir(dirname(nodeBin), { recursive: true });
  const programIn = (packages: string[], path: string) => packages.map((name) => `${name}/${path}${ending}`);
  await place(programIn(toolPackages.node, 'bin/node'), nodeBin);
  await place(programIn(toolPackages.pnpm, 'pnpm'), pnpmBin);
}

async function place(packaged: string[], target: string): Promise<void> {
  const paths = packaged.map((path) => join(root, 'node_modules', path));
  for (const source of paths) {
    const wanted = await stat(source).catch(() => undefined);
    if (!wanted) continue;
    const there = await stat(target).catch(() => undefined);
    if (there?.size === wanted.size && there.mtimeMs >= wanted.mtimeMs) return;
    const beside = `${target}.${process.pid}`;
    await rm(beside, { force: true });
    await link(source, beside).catch(() => copyFile(source, beside));
    await renameOver(beside, target);
    return;
  }
  throw new Error(`${basename(target)} is not among the installed packages. Run "npm install" first.`);
}

/** Fills a package store with everything that the website template needs and packs it. */
export async function seedStore(): Promise<void> {
  const lockFile = await readFile(join(template, 'pnpm-lock.yaml'));
  const stamp = createHash('sha1').update(lockFile).digest('hex');
  const packedFrom = await readFile(stampFile, 'utf8').catch(() => '');
  if (packedFrom.trim() === stamp && (await pathExists(archive))) return;
  const work = await folderOfThisRun(join(runtime, 'seed'));
  await mkdir(work, { recursive: true });
  try {
    await fetchPackages(work);
    say('Packing them …');
    const packed = join(work, 'store.tgz');
    const { create } = await import('tar');
    await create({ file: packed, cwd: work, gzip: { level: 1 } }, ['pnpm-store']);
    await renameOver(packed, archive);
    await writeFile(stampFile, `${stamp}\n`);
  } finally {
    await rm(work, { recursive: true, force: true });
  }
}

async function fetchPackages(work: string): Promise<void> {
  const { nodeBin, pnpmBin } = bundledTools(runtime);
  const store = join(work, 'pnpm-store');
  for (const name of ['pnpm-lock.yaml', 'pnpm-workspace.yaml'])
    await cp(join(template, name), join(work, name));
  say('Fetching the packages of new websites …');
  const { code, output } = await runProgram(
    pnpmBin,
    ['fetch', '--store-dir', store, '--reporter=append-only'],
    {
      cwd: work,
      // What pnpm notes for itself stays with the seed, not in the home folder.
      env: changePath(
        { ...process.env, CI: '1', pnpm_config_cache_dir: join(work, 'cache'), pnpm_config_state_dir: work },
        { front: [dirname(nodeBin)] },
      ),
      onLine: (line) => {
        if (/^(Progress|Downloading)/.test(line)) say(line);
      },
    },
  );
  if (code !== 0) throw new Error(`The packages could not be fetched:\n${output}`);
  const { DatabaseSync } = await import('node:sqlite');
  for (const version of await readdir(store)) {
    // Which projects use the store is nobody else's business, and the index must be whole without its journal.
    await rm(join(store, version, 'projects'), { recursive: true, force: true });
    const index = new DatabaseSync(join(store, version, 'index.db'));
    index.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    index.close();
  }
}

if (import.meta.main) {
  await placeTools();
  await seedStore();
  say('Everything is there: new websites install without the network.');
}
