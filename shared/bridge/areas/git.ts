import type { CommitSummary } from '../../records/commit-summary.ts';
import type { GitAutoSync } from '../../records/project.ts';
import { githubChannels, ipcChannels } from '../channels.ts';
import { request } from '../contract.ts';

/** How the project stands to its repository's branch. */
export interface RemoteStatus {
  /** Commits that only the project has. */
  ahead: number;
  /** Commits that only the repository has. */
  behind: number;
  /** Changed files that are in no commit yet. */
  dirty: number;
  /** The repository has no such branch yet. */
  remoteEmpty: boolean;
}

export type GitState = UnlinkedState | LinkedState;

/** A product's repository that was linked on another computer. */
export interface KnownRepository {
  /** `owner/name`. */
  repo: string;
  /** The cloud hosts it, so it opens without a token of the person's own. */
  managed: boolean;
}

export interface UnlinkedState {
  linked: false;
  known?: KnownRepository;
  /** The product is somebody else's, who alone can have a repository made for it. */
  shared?: boolean;
  hasToken: false;
  github: null;
  autoPublish: false;
  managed: false;
  autoSync: 'off';
}

export interface LinkedState {
  linked: true;
  url: string;
  branch: string;
  /** `owner/name`, for a repository on GitHub. */
  github: string | null;
  /** The repository was made and is hosted by the cloud. */
  managed: boolean;
  autoSync: GitAutoSync;
  /** Changes go to the person's own work branch. */
  branchMode: boolean;
  workBranch?: string;
  /** GitHub's page that proposes the work branch to the repository. */
  prUrl?: string | null;
  hasToken: boolean;
  /** The website goes live with every push. */
  autoPublish: boolean;
  status?: RemoteStatus;
  team?: {
    recent: CommitSummary[];
    /** Work that the repository's branch doesn't hold yet. */
    branches: { name: string; mine: boolean }[];
  };
  /** The other cloud to which a managed repository belongs: it can't be used from here. */
  otherEnv?: string;
  error?: string;
}

export type GitErrorCode =
  'invalid' | 'auth' | 'notfound' | 'behind' | 'conflict' | 'keys' | 'network' | 'unrelated';

/** Failures of git are answered, not thrown; `message` is the text to show. */
export type GitRunResult =
  | { ok: true; message: string; state: GitState }
  | {
      ok: false;
      message: string;
      /** `busy` while the agent works on the project. */
      code: GitErrorCode | 'busy' | 'error';
      /** The files in conflict, or those with the keys that a push would take along: it goes on `withKeys`. */
      files?: string[];
      state: GitState;
    };

/** Which side wins where both changed the same place: the repository's or the project's. */
export type MergeSide = 'theirs' | 'ours';

export interface BackfillResult {
  /** Names of the projects that got a repository. */
  created: string[];
  failed: { name: string; message: string }[];
  /** Why the rest was not tried. */
  stopped?: string;
}

export type GithubAccountState = (
  | { connected: true; login: string; avatarUrl: string }
  | { connected: false }
) & {
  /** A sign-in that waits for the person to enter the code on GitHub's page. */
  pending?: { userCode: string; uri: string; expiresAt: number };
  /** How the last sign-in failed. */
  error?: 'network' | 'denied' | 'expired';
  /** This copy of Tova is not registered with GitHub: screens offer the token instead of signing in. */
  unavailable?: true;
};

export interface GithubRepo {
  /** `owner/name`. */
  fullName: string;
  private: boolean;
  defaultBranch: string;
  /** The repository's page. */
  url: string;
  pushedAt?: string;
}

export const git = {
  gitGet: request(ipcChannels.gitGet, (projectId: string) => projectId).answers<GitState>(),
  gitLink: request(
    ipcChannels.gitLink,
    (projectId: string, url: string, branch?: string, token?: string, withKeys?: boolean) => ({
      projectId,
      url,
      branch,
      token,
      withKeys,
    }),
  ).answers<GitRunResult>(),
  gitUnlink: request(ipcChannels.gitUnlink, (projectId: string) => projectId).answers<GitRunResult>(),
  gitPull: request(ipcChannels.gitPull, (projectId: string) => projectId).answers<GitRunResult>(),
  gitPush: request(ipcChannels.gitPush, (projectId: string, withKeys?: boolean) => ({
    projectId,
    withKeys,
  })).answers<GitRunResult>(),
  gitResolve: request(ipcChannels.gitResolve, (projectId: string, side: MergeSide) => ({
    projectId,
    side,
  })).answers<GitRunResult>(),
  gitAutoPublish: request(
    ipcChannels.gitAutoPublish,
    (projectId: string, on: boolean, withKeys?: boolean) => ({ projectId, on, withKeys }),
  ).answers<GitRunResult>(),
  /** The projects that have something to keep and no repository. */
  gitBackfillList: request(ipcChannels.gitBackfillList).answers<{ id: string; name: string }[]>(),
  gitBackfillRun: request(
    ipcChannels.gitBackfillRun,
    (projectIds: string[]) => projectIds,
  ).answers<BackfillResult>(),
  gitCreate: request(ipcChannels.gitCreate, (projectId: string, withKeys?: boolean) => ({
    projectId,
    withKeys,
  })).answers<GitRunResult>(),
  gitInvite: request(ipcChannels.gitInvite, (projectId: string, username: string) => ({
    projectId,
    username,
  })).answers<GitRunResult>(),
  gitTransfer: request(ipcChannels.gitTransfer, (projectId: string, username: string) => ({
    projectId,
    username,
  })).answers<GitRunResult>(),
  gitAutoSync: request(
    ipcChannels.gitAutoSync,
    (projectId: string, mode: GitAutoSync, branchMode?: boolean) => ({
      projectId,
      mode,
      branchMode,
    }),
  ).answers<GitRunResult>(),
  githubState: request(githubChannels.state).answers<GithubAccountState>(),
  githubStart: request(githubChannels.start).answers<GithubAccountState>(),
  githubCancel: request(githubChannels.cancel).answers<GithubAccountState>(),
  githubDisconnect: request(githubChannels.disconnect).answers<GithubAccountState>(),
  /** Newest push first. */
  githubRepos: request(githubChannels.repos).answers<GithubRepo[]>(),
  githubOpenInstall: request(githubChannels.openInstall).answers<void>(),
};
