import { resolve } from 'node:path';
import { makeQueues } from '../../common/queue.ts';
import type { JobArguments, JobName, JobResult } from './jobs.ts';
import type { OutsideEdits } from './outside-edits.ts';
import { outsideEditsNote } from './outside-edits-note.ts';
import { GitThread } from './thread.ts';

export interface GitOptions {
  /** Takes a note for the project's agent, told before the next message. */
  noteForAgent(dir: string, note: string): void | Promise<void>;
}

/** The versions of all projects. Work on one project runs in the order in which it was asked for. */
export function createGit({ noteForAgent }: GitOptions) {
  const thread = new GitThread();
  const queues = makeQueues();
  const inTurn = <T>(dir: string, task: () => Promise<T>) => queues(resolve(dir), task);
  const job =
    <Name extends JobName>(name: Name) =>
    (...args: JobArguments<Name>): Promise<JobResult<Name>> =>
      inTurn(args[0], () => thread.run(name, ...args));

  return {
    /** Makes the folder a repository with the branch `main`. */
    initRepo: job('initRepo'),
    /** null before the first commit, and when there is no readable repository. */
    headOid: job('headOid'),
    /** Adds the lines that are missing; by default those for our own files. */
    ensureGitignore: job('ensureGitignore'),
    /** Saves every file. Answers the new commit, HEAD when nothing has changed, null when it failed. */
    commitAll: job('commitAll'),
    /** Saves what was changed outside Tova and tells the agent; null when there was nothing. */
    commitExternalEdits: (dir: string): Promise<OutsideEdits | null> =>
      inTurn(dir, async () => {
        const edits = await thread.run('recordOutsideEdits', dir);
        if (edits) await noteForAgent(dir, outsideEditsNote(edits));
        return edits;
      }),
    listUncommittedFiles: job('listUncommittedFiles'),
    listWorkdirFiles: job('listWorkdirFiles'),
    /** What these files held in the last commit, in their order; empty for one that was not in it. */
    textsAtHead: job('textsAtHead'),
    hashWorkdirFile: job('hashWorkdirFile'),
    writePullMarker: job('writePullMarker'),
    clearPullMarker: job('clearPullMarker'),
    absorbPulledFiles: job('absorbPulledFiles'),
    diffCommits: job('diffCommits'),
    changedPathsBetween: job('changedPathsBetween'),
    changedSinceCommits: job('changedSinceCommits'),
    /** Whether the product differs from what was published: by commits, else by the time. */
    changedSince: job('changedSince'),
    restorePathFromCommit: job('restorePathFromCommit'),
    /** Brings back the files of a commit; what is not saved yet is saved first. */
    rollbackTo: job('rollbackTo'),
    /** Ends the thread, at quit or to free open files; the next call starts it again. */
    stop: () => thread.stop(),
  };
}

export type Git = ReturnType<typeof createGit>;
