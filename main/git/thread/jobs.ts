import { removeUnfinishedWrites } from '../../../common/files/writing/unfinished-writes.ts';
import { commitsTouching } from '../branches/commits-touching.ts';
import { isRelated } from '../branches/common-ground.ts';
import {
  checkoutMain,
  createFixBranch,
  currentBranch,
  deleteFixBranch,
  dropEmptyFix,
  isUnmerged,
  listFixBranches,
  revertLastCommit,
} from '../branches/fix-branches.ts';
import {
  commitsSince,
  commitTime,
  countCommitsNotIn,
  lastCommit,
  readFileAtCommit,
  recentCommits,
  refContains,
  resolveRef,
} from '../branches/history.ts';
import { noteNames, versionNames } from '../branches/known-versions.ts';
import { mergeFetched } from '../branches/merge-fetched.ts';
import { commitBeside, commitRemoval } from '../branches/one-file.ts';
import { rollbackTo } from '../branches/roll-back.ts';
import { takeCopy } from '../branches/take-copy.ts';
import {
  broughtSince,
  changedPathsBetween,
  changedSince,
  changedSinceEach,
  commitParentFiles,
} from '../compare.ts';
import { hashWorkingFile } from '../files/working-files.ts';
import { absorbPulledFiles } from '../pull-marker.ts';
import { newKeys } from '../remote/new-keys.ts';
import { headOid, initRepo, originUrl } from '../repository.ts';
import { listUncommittedFiles, listWorkdirFiles, textsAtHead, uncommittedFiles } from '../saving/changes.ts';
import { recordOutsideEdits } from '../saving/outside-edits.ts';
import { areNewestIntact, mendVersions } from '../saving/renew.ts';
import { ensureGitignore, saveAll } from '../saving/snapshot.ts';
import { trackIgnored } from '../saving/track-ignored.ts';

/** What the git thread can be asked to do. Each job takes the project's folder first. */
export const jobs = {
  commitsTouching,
  initRepo,
  headOid,
  originUrl,
  ensureGitignore,
  saveAll,
  areNewestIntact,
  mendVersions,
  removeUnfinishedWrites,
  recordOutsideEdits,
  uncommittedFiles,
  listUncommittedFiles,
  listWorkdirFiles,
  textsAtHead,
  hashWorkdirFile: hashWorkingFile,
  absorbPulledFiles,
  broughtSince,
  changedPathsBetween,
  changedSinceEach,
  changedSince,
  rollbackTo,
  takeCopy,
  trackIgnored,
  commitParentFiles,
  commitsSince,
  commitTime,
  countCommitsNotIn,
  lastCommit,
  versionNames,
  isRelated,
  newKeys,
  noteNames,
  readFileAtCommit,
  recentCommits,
  refContains,
  resolveRef,
  checkoutMain,
  createFixBranch,
  currentBranch,
  deleteFixBranch,
  dropEmptyFix,
  isUnmerged,
  listFixBranches,
  revertLastCommit,
  commitRemoval,
  commitBeside,
  mergeFetched,
};

type Jobs = typeof jobs;
export type JobName = keyof Jobs;
export type JobArguments<Name extends JobName> = Parameters<Jobs[Name]>;
export type JobResult<Name extends JobName> = Awaited<ReturnType<Jobs[Name]>>;

/** Gives a job the form of a function. */
export type Job = <Name extends JobName>(
  name: Name,
) => (...args: JobArguments<Name>) => Promise<JobResult<Name>>;

export interface JobOrder {
  id: number;
  name: JobName;
  args: unknown[];
}

export type JobAnswer = { id: number; value: unknown } | { id: number; error: unknown };
