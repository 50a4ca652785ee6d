import { dashed } from '../../../shared/fix-branch.ts';

export const mainBranch = 'main';
export const originRemote = 'origin';

export const localRef = (branch: string): string => `refs/heads/${branch}`;
/** Where the repository's branch stood when it was last fetched. */
export const remoteRef = (branch: string): string => `refs/remotes/${originRemote}/${branch}`;

export const ownBranches = 'tova/';

/** Holds a fix, or somebody's work. */
export const isOwnBranch = (branch: string): boolean => branch.startsWith(ownBranches);

/** The person's own branch in a repository that several share. */
export const workBranchName = (email = ''): string =>
  `${ownBranches}${dashed(email.split('@')[0] ?? '', 30) || 'work'}`;
