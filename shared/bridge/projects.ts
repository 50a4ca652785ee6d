/*
 * Describes the page's requests for the life of a project: creating, importing, renaming, deleting
 * and restoring it, and working with its files, documents and settings. As in the other areas, an
 * entry only joins a channel to a function that packs arguments. `bridgeMembers` spreads the areas
 * into one flat object, where a later duplicate silently replaces an earlier one, so a name added
 * here must be unused elsewhere. Parameters are `unknown`, which means swapped arguments compile
 * and only show up in the handler.
 */
import { ipcChannels } from './channels.ts';
import { apart, request } from './contract.ts';

/**
 * Argument order differs between similar members: `createProject` takes the mode second,
 * `importProject` fourth; `createProjectFromUrl` takes the address second, `createProjectFromWeb`
 * fourth. Only `importProject` has a default mode: `importProject('Shop', ['pc'], source)` sends
 * `mode: 'web'`, while `createProject('Shop')` sends `mode: undefined`. `deleteProject`,
 * `saveGameTune` and `claudeCodeOpen` use `apart`, so `deleteProject('p', true)` arrives as two
 * arguments, `'p'` and `true`; returning a record instead would break a handler that reads them by
 * position. `restoreDeleted` and `purgeProject` expect a `trashId`, not the `projectId` that was
 * given to `deleteProject`.
 */
export const projects = {
  addWebsiteEndpoint: request(
    ipcChannels.projectAddWeb,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  listProjects: request(ipcChannels.projectList).answers<unknown>(),
  createProject: request(
    ipcChannels.projectCreate,
    (
      name: unknown,
      mode: unknown,
      targets: unknown,
      languages: unknown,
      defaultLanguage: unknown,
      blueprint: unknown,
    ) => ({ name, mode, targets, languages, defaultLanguage, blueprint }),
  ).answers<unknown>(),
  deleteProject: request(ipcChannels.projectDelete, (projectId: unknown, forgetCloud: unknown) =>
    apart(projectId, forgetCloud),
  ).answers<unknown>(),
  deletedProjects: request(ipcChannels.projectDeletedList).answers<unknown>(),
  restoreDeleted: request(ipcChannels.projectRestore, (trashId: unknown) => trashId).answers<unknown>(),
  purgeProject: request(ipcChannels.projectPurge, (trashId: unknown) => trashId).answers<unknown>(),
  renameProject: request(ipcChannels.projectRename, (projectId: unknown, name: unknown, strict: unknown) => ({
    projectId,
    name,
    strict,
  })).answers<unknown>(),
  setProjectLanguages: request(
    ipcChannels.projectSetLanguages,
    (projectId: unknown, languages: unknown, defaultLanguage: unknown) => ({
      projectId,
      languages,
      defaultLanguage,
    }),
  ).answers<unknown>(),
  pickFolder: request(ipcChannels.projectPickFolder, (kind: unknown) => kind).answers<unknown>(),
  importProject: request(
    ipcChannels.projectImport,
    (
      name: unknown,
      targets: unknown,
      source: unknown,
      mode = 'web',
      languages: unknown,
      defaultLanguage: unknown,
    ) => ({ name, targets, source, mode, languages, defaultLanguage }),
  ).answers<unknown>(),
  createProjectFromWeb: request(
    ipcChannels.projectCreateFromWeb,
    (name: unknown, webProjectId: unknown, strategy: unknown, siteUrl: unknown) => ({
      name,
      webProjectId,
      strategy,
      siteUrl,
    }),
  ).answers<unknown>(),
  createProjectFromUrl: request(
    ipcChannels.projectCreateFromUrl,
    (name: unknown, siteUrl: unknown, strategy: unknown, languages: unknown, defaultLanguage: unknown) => ({
      name,
      siteUrl,
      strategy,
      languages,
      defaultLanguage,
    }),
  ).answers<unknown>(),
  adoptProject: request(
    ipcChannels.projectAdopt,
    (name: unknown, source: unknown, languages: unknown, defaultLanguage: unknown) => ({
      name,
      source,
      languages,
      defaultLanguage,
    }),
  ).answers<unknown>(),
  projectSettings: request(ipcChannels.projectSettings, (projectId: unknown, patch: unknown) => ({
    projectId,
    patch,
  })).answers<unknown>(),
  rollback: request(ipcChannels.projectRollback, (projectId: unknown, messageId: unknown) => ({
    projectId,
    messageId,
  })).answers<unknown>(),
  projectFiles: request(ipcChannels.projectFiles, (projectId: unknown, paths: unknown) => ({
    projectId,
    paths,
  })).answers<unknown>(),
  projectFileAction: request(
    ipcChannels.projectFileAction,
    (projectId: unknown, path: unknown, action: unknown) => ({ projectId, path, action }),
  ).answers<unknown>(),
  filePreview: request(ipcChannels.projectFilePreview, (projectId: unknown, path: unknown) => ({
    projectId,
    path,
  })).answers<unknown>(),
  launchFiles: request(
    ipcChannels.projectLaunchFiles,
    (projectId: unknown, paths: unknown, root: unknown) => ({ projectId, paths, root }),
  ).answers<unknown>(),
  replaceAppIcon: request(ipcChannels.projectIconReplace, (projectId: unknown, fields: unknown) => ({
    projectId,
    fields,
  })).answers<unknown>(),
  sitePages: request(ipcChannels.sitePages, (projectId: unknown) => projectId).answers<unknown>(),
  docFormats: request(ipcChannels.docFormats, (projectId: unknown, path: unknown) => ({
    projectId,
    path,
  })).answers<unknown>(),
  docExport: request(ipcChannels.docExport, (projectId: unknown, path: unknown, format: unknown) => ({
    projectId,
    path,
    format,
  })).answers<unknown>(),
  revealProject: request(ipcChannels.projectReveal, (projectId: unknown) => projectId).answers<unknown>(),
  projectTasks: request(ipcChannels.projectTasks, (projectId: unknown) => projectId).answers<unknown>(),
  projectPristine: request(ipcChannels.projectPristine, (projectId: unknown) => projectId).answers<unknown>(),
  projectAiStatus: request(ipcChannels.projectAiStatus, (projectId: unknown) => projectId).answers<unknown>(),
  saveGameTune: request(ipcChannels.gameTuneSave, (projectId: unknown, values: unknown) =>
    apart(projectId, values),
  ).answers<unknown>(),
  claudeCodeAvail: request(ipcChannels.claudeCodeAvail).answers<unknown>(),
  claudeCodeOpen: request(
    ipcChannels.claudeCodeOpen,
    (projectId: unknown, fresh: unknown, permissions: unknown) => apart(projectId, fresh, permissions),
  ).answers<unknown>(),
  claudeCodeHasSession: request(
    ipcChannels.claudeCodeHasSession,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
};
