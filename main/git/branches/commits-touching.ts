import { type Commit, RevwalkSort } from 'es-git';
import { openRepo } from '../repository.ts';
import { parentsOf, subjectOf } from './history.ts';

/** The history of `to`: without what `from` has, or no further back than `since`. */
export interface CommitRange {
  to: string;
  from?: string;
  /** Milliseconds. */
  since?: number;
}

export interface TouchingCommit {
  sha: string;
  subject: string;
  parents: number;
  /** Those of the paths that it changed. */
  paths: string[];
}

const idAt = (commit: Commit, path: string) =>
  path === '.' ? commit.tree().id() : commit.tree().getPath(path)?.id();

/**
 * The commits of a range that changed one of these files or folders, the newest first. A merge counts only for what
 * it took from neither side as it was. null when an end of the range is unknown.
 */
export async function commitsTouching(
  dir: string,
  { to, from, since }: CommitRange,
  paths: readonly string[],
): Promise<TouchingCommit[] | null> {
  try {
    const repo = await openRepo(dir);
    const walk = repo.revwalk().setSorting(RevwalkSort.Time | RevwalkSort.Topological);
    walk.push(repo.revparseSingle(to));
    if (from) walk.hide(repo.revparseSingle(from));
    const found: TouchingCommit[] = [];
    for (let sha = walk.next(); sha; sha = walk.next()) {
      const commit = repo.getCommit(sha);
      if (since !== undefined && commit.time().getTime() < since) break;
      const parents = parentsOf(repo, sha).map((parent) => repo.getCommit(parent));
      const changed = paths.filter((path) => {
        const id = idAt(commit, path);
        return parents.length === 0 ? id !== undefined : parents.every((parent) => idAt(parent, path) !== id);
      });
      const subject = subjectOf(commit);
      if (changed.length > 0) found.push({ sha, subject, parents: parents.length, paths: changed });
    }
    return found;
  } catch {
    return null;
  }
}
