/*
 * Describes the page's requests for linking a project to a repository, pulling, pushing and
 * syncing it, and for the GitHub connection. They draw on two channel tables: `ipcChannels` for
 * the `git` members and `githubChannels` for the `github` ones. The latter take no arguments, so
 * their handlers are told of no project.
 */
import { githubChannels, ipcChannels } from './channels.ts';
import { request } from './contract.ts';

/**
 * Only an `Apart` is unfolded into several arguments, so `gitBackfillRun(['a', 'b'])` hands over
 * one argument, the whole array. Omitted values stay in a record as `undefined` keys:
 * `gitLink('p', 'u')` builds `{ projectId: 'p', url: 'u', branch: undefined, token: undefined }`,
 * and a handler can't tell that from passing `undefined` on purpose.
 */
export const git = {
  gitGet: request(ipcChannels.gitGet, (projectId: unknown) => projectId).answers<unknown>(),
  gitLink: request(
    ipcChannels.gitLink,
    (projectId: unknown, url: unknown, branch: unknown, token: unknown) => ({
      projectId,
      url,
      branch,
      token,
    }),
  ).answers<unknown>(),
  gitUnlink: request(ipcChannels.gitUnlink, (projectId: unknown) => projectId).answers<unknown>(),
  gitPull: request(ipcChannels.gitPull, (projectId: unknown) => projectId).answers<unknown>(),
  gitPush: request(ipcChannels.gitPush, (projectId: unknown) => projectId).answers<unknown>(),
  gitResolve: request(ipcChannels.gitResolve, (projectId: unknown, side: unknown) => ({
    projectId,
    side,
  })).answers<unknown>(),
  gitAutoPublish: request(ipcChannels.gitAutoPublish, (projectId: unknown, on: unknown) => ({
    projectId,
    on,
  })).answers<unknown>(),
  gitBackfillList: request(ipcChannels.gitBackfillList).answers<unknown>(),
  gitBackfillRun: request(ipcChannels.gitBackfillRun, (projectIds: unknown) => projectIds).answers<unknown>(),
  gitCreate: request(ipcChannels.gitCreate, (projectId: unknown) => projectId).answers<unknown>(),
  gitInvite: request(ipcChannels.gitInvite, (projectId: unknown, username: unknown) => ({
    projectId,
    username,
  })).answers<unknown>(),
  gitTransfer: request(ipcChannels.gitTransfer, (projectId: unknown, username: unknown) => ({
    projectId,
    username,
  })).answers<unknown>(),
  gitAutoSync: request(ipcChannels.gitAutoSync, (projectId: unknown, mode: unknown, branchMode: unknown) => ({
    projectId,
    mode,
    branchMode,
  })).answers<unknown>(),
  githubState: request(githubChannels.state).answers<unknown>(),
  githubStart: request(githubChannels.start).answers<unknown>(),
  githubCancel: request(githubChannels.cancel).answers<unknown>(),
  githubDisconnect: request(githubChannels.disconnect).answers<unknown>(),
  githubRepos: request(githubChannels.repos).answers<unknown>(),
  githubOpenInstall: request(githubChannels.openInstall).answers<unknown>(),
};
