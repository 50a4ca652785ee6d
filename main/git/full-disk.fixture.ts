// For tests: works on the small disk it is given with less and less room, and prints how each try has ended.
import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, rmSync, statfsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createGit } from './git.ts';

const disk = process.argv[2] ?? '';
const dir = join(disk, 'project');
const filler = join(disk, 'filler');
const git = createGit({ noteForAgent: () => {} });
const names = ['a.bin', 'b.bin', 'c.bin'];

function writeVersion(): string {
  for (const name of names) writeFileSync(join(dir, name), randomBytes(30_000));
  return contents();
}

const contents = () => names.map((name) => readFileSync(join(dir, name), 'base64')).join();

function leaveFree(bytes: number): void {
  const { bavail, bsize } = statfsSync(disk);
  writeFileSync(filler, Buffer.alloc(bavail * bsize - bytes));
}

async function snapshot(free: number): Promise<string> {
  writeVersion();
  leaveFree(free);
  if (!(await git.commitAll(dir, 'second'))) return 'no snapshot';
  return (await git.listUncommittedFiles(dir)).length === 0 ? 'snapshot' : 'snapshot with files missing';
}

async function rollback(free: number, first: string, old: string): Promise<string> {
  const newer = writeVersion();
  await git.commitAll(dir, 'second');
  leaveFree(free);
  const answer = await git.rollbackTo(dir, first).then(
    () => 'rollback',
    (error: unknown) => (/The disk is full/.test(String(error)) ? 'refused' : error),
  );
  return `${answer}, ${{ [old]: 'old files', [newer]: 'files untouched' }[contents()] ?? 'files mixed'}`;
}

const endings = new Set<string>();
for (let free = 0; free <= 140_000; free += 4096) {
  for (const attempt of [snapshot, rollback]) {
    mkdirSync(dir);
    await git.initRepo(dir);
    const old = writeVersion();
    endings.add(await attempt(free, (await git.commitAll(dir, 'first')) ?? '', old));
    for (const path of [dir, filler]) rmSync(path, { recursive: true });
  }
}
console.log(JSON.stringify([...endings].sort()));
