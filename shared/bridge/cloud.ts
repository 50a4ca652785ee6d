/*
 * Describes the page's requests about a project's cloud app, domain, variables and database,
 * together with usage, hints and billing. Each entry pairs a channel with a packing function and
 * does no work itself; all of them are requests, so the page gets a promise for each. Values are
 * passed on without being checked, as their types are `unknown`.
 */
import { ipcChannels } from './channels.ts';
import { request } from './contract.ts';

/**
 * The parameter names double as the record's keys, so renaming one changes what the handler
 * receives. `cloudEnvSet('p', { A: '1' })` sends `{ projectId: 'p', vars: { A: '1' } }`, with the
 * variables nested rather than spread. The number of days goes bare in `cloudUsageDetail(30)` but
 * as a key in `analyticsGet('p', 30)`. `deleteRestorable` and `restoreProject` take an `appId`,
 * not a `projectId`, and the `unknown` types won't catch a mix-up.
 */
export const cloud = {
  cloudAppGet: request(ipcChannels.cloudAppGet, (projectId: unknown) => projectId).answers<unknown>(),
  domainGet: request(ipcChannels.cloudDomainGet, (projectId: unknown) => projectId).answers<unknown>(),
  domainSet: request(ipcChannels.cloudDomainSet, (projectId: unknown, domain: unknown) => ({
    projectId,
    domain,
  })).answers<unknown>(),
  domainRemove: request(ipcChannels.cloudDomainRemove, (projectId: unknown) => projectId).answers<unknown>(),
  cloudAppBind: request(ipcChannels.cloudAppBind, (projectId: unknown, slug: unknown) => ({
    projectId,
    slug,
  })).answers<unknown>(),
  openConsole: request(ipcChannels.cloudOpenConsole, (path: unknown) => path).answers<unknown>(),
  restorableApps: request(ipcChannels.cloudRestorableList).answers<unknown>(),
  deleteRestorable: request(ipcChannels.cloudRestorableDelete, (appId: unknown) => appId).answers<unknown>(),
  restoreProject: request(ipcChannels.cloudRestore, (appId: unknown) => appId).answers<unknown>(),
  cloudEnvSet: request(ipcChannels.cloudEnvSet, (projectId: unknown, vars: unknown) => ({
    projectId,
    vars,
  })).answers<unknown>(),
  cloudEnvDelete: request(ipcChannels.cloudEnvDelete, (projectId: unknown, key: unknown) => ({
    projectId,
    key,
  })).answers<unknown>(),
  cloudDbCreate: request(ipcChannels.cloudDbCreate, (projectId: unknown) => projectId).answers<unknown>(),
  cloudDbSync: request(ipcChannels.cloudDbSync, (projectId: unknown) => projectId).answers<unknown>(),
  cloudDbRestore: request(ipcChannels.cloudDbRestore, (projectId: unknown) => projectId).answers<unknown>(),
  cloudUsage: request(ipcChannels.cloudUsage).answers<unknown>(),
  cloudUsageDetail: request(ipcChannels.cloudUsageDetail, (days: unknown) => days).answers<unknown>(),
  cloudHintGet: request(ipcChannels.cloudHintGet).answers<unknown>(),
  cloudHintDismiss: request(ipcChannels.cloudHintDismiss, (ids: unknown) => ids).answers<unknown>(),
  llmModels: request(ipcChannels.llmModels).answers<unknown>(),
  inspire: request(ipcChannels.inspire, (idea: unknown, mode: unknown) => ({
    idea,
    mode,
  })).answers<unknown>(),
  analyticsGet: request(ipcChannels.analyticsGet, (projectId: unknown, days: unknown) => ({
    projectId,
    days,
  })).answers<unknown>(),
  billingGet: request(ipcChannels.billingGet, (projectId: unknown) => projectId).answers<unknown>(),
};
