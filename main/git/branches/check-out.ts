import { cpSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { createSignature, type DiffDelta, type Repository } from 'es-git';
import { type FileChange, swapFiles } from '../file-swap.ts';
import { ignoredPaths, keepIgnored } from '../ignored.ts';
import { isInternalPath, isSafePath } from '../paths.ts';
import { clearPullMarker, writePullMarker } from '../pull-marker.ts';
import { branchOf, gitAuthor, headCommit, openRepo } from '../repository.ts';
import { storedContent } from '../restore.ts';
import { awaitLocks, signed } from '../saving/locks.ts';
import { isWorkingFile } from '../working-files.ts';
import { oidOf } from './history.ts';

const submodule = 'Commit';

/**
 * Makes `ref` the current branch, standing at `commit`, and gives the files that state. Nothing may be unsaved. When
 * it throws, all is as before; when it is killed, the marker lets the next work finish it.
 */
export async function checkOut(dir: string, ref: string, commit: string): Promise<void> {
  const repo = await openRepo(dir);
  await awaitLocks(repo);
  const head = headCommit(repo);
  const before = { ref: branchOf(repo), tip: oidOf(repo, ref) };
  const diff = repo.diffTreeToTree(head?.tree(), repo.getCommit(commit).tree(), { includeTypechange: true });
  const deltas = [...diff.deltas()].filter((delta) => !isInternalPath(pathOf(delta).toLowerCase()));
  const ignored = ignoredPaths(repo);
  keepReplaced(dir, deltas, commit);
  writePullMarker(dir, head?.id() ?? '', ignored);
  try {
    moveHead(repo, ref, commit);
    await swapFiles(
      dir,
      deltas.map((delta) => changeOf(repo, delta)),
      () => stage(repo, deltas),
    );
  } catch (error) {
    if (before.tip) moveHead(repo, ref, before.tip);
    if (head)
      signed(repo, () => (before.ref === 'HEAD' ? repo.setHeadDetached(head) : repo.setHead(before.ref)));
    clearPullMarker(dir);
    throw error;
  }
  keepIgnored(await openRepo(dir), ignored);
  clearPullMarker(dir);
}

const pathOf = (delta: DiffDelta) => delta.newFile().path() ?? delta.oldFile().path() ?? '';

function changeOf(repo: Repository, delta: DiffDelta): FileChange {
  const content = delta.status() === 'Deleted' ? undefined : storedContent(repo, delta.newFile());
  return { path: pathOf(delta), content };
}

/** An ignored file, keys perhaps, is in no version: it is put by before the commit's file takes its place. */
function keepReplaced(dir: string, deltas: DiffDelta[], commit: string): void {
  for (const path of deltas.filter((delta) => delta.status() === 'Added').map(pathOf)) {
    if (!isWorkingFile(dir, path)) continue;
    const kept = join(dir, '.git', 'velmora-replaced', commit.slice(0, 7), path);
    mkdirSync(dirname(kept), { recursive: true });
    cpSync(join(dir, path), kept, { verbatimSymlinks: true });
    console.warn(`[git] ${join(dir, path)} gives way to a file of the repository and is kept as ${kept}`);
  }
}

function stage(repo: Repository, deltas: DiffDelta[]): void {
  const index = repo.index();
  const present = deltas.filter((delta) => delta.status() !== 'Deleted');
  const isSubmodule = (delta: DiffDelta) => delta.newFile().mode() === submodule;
  // An entry that stays tells git how the file's line ends and mode are kept.
  for (const delta of deltas) if (delta.status() !== 'Modified') index.removePath(pathOf(delta));
  for (const delta of present) if (!isSubmodule(delta)) index.addPath(pathOf(delta));
  signed(repo, () => {
    index.write();
    // Only git's own checkout can enter a submodule into the index, without which the next version would drop it.
    for (const path of present.filter(isSubmodule).map(pathOf)) {
      if (isSafePath(path)) repo.checkoutHead({ path, force: true, disablePathspecMatch: true });
    }
  });
}

/** The git library refuses to move the branch that is checked out, so this does it the way git does. */
function moveHead(repo: Repository, ref: string, commit: string): void {
  signed(repo, () => {
    if (oidOf(repo, ref) !== commit) {
      const log = repo.reflog(ref);
      log.append(commit, createSignature(gitAuthor.name, gitAuthor.email), 'tova: check out');
      log.write();
      const [draft, file] = [join(repo.path(), 'velmora-branch'), join(repo.path(), ref)];
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(draft, `${commit}\n`);
      renameSync(draft, file);
    }
    if (branchOf(repo) !== ref) repo.setHead(ref);
  });
}
