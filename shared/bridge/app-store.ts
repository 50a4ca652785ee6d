import {
  appleBindChannels,
  iosPushChannels,
  ipcChannels,
  reviewVideoChannels,
  testerChannels,
} from './channels.ts';
import { event, request } from './contract.ts';

export const appStore = {
  appStoreState: request(ipcChannels.appStoreState, (projectId: unknown) => projectId).answers<unknown>(),
  appStoreSave: request(ipcChannels.appStoreSave, (projectId: unknown, extras: unknown) => ({
    projectId,
    extras,
  })).answers<unknown>(),
  appStoreAction: request(ipcChannels.appStoreAction, (projectId: unknown, action: unknown) => ({
    projectId,
    action,
  })).answers<unknown>(),
  appStoreRejection: request(ipcChannels.appStoreRejection, (ascAppId: unknown, login = false) => ({
    ascAppId,
    login,
  })).answers<unknown>(),
  appStorePrivacy: request(
    ipcChannels.appStorePrivacy,
    (projectId: unknown, ascAppId: unknown, hash: unknown, done = false) => ({
      projectId,
      ascAppId,
      hash,
      done,
    }),
  ).answers<unknown>(),
  appleBindStart: request(appleBindChannels.bindStart).answers<unknown>(),
  appleBindState: request(appleBindChannels.bindGet).answers<unknown>(),
  appleBindAnswer: request(appleBindChannels.bindAnswer, (answer: unknown) => answer).answers<unknown>(),
  appleBindCancel: request(appleBindChannels.bindCancel).answers<unknown>(),
  onAppleBindState: event<unknown>(appleBindChannels.bindState),
  applePreferShared: request(
    appleBindChannels.prefer,
    (preferShared: unknown) => preferShared,
  ).answers<unknown>(),
  iosPushState: request(iosPushChannels.state, (projectId: unknown) => projectId).answers<unknown>(),
  iosPushPick: request(iosPushChannels.pick, (projectId: unknown, teamId: unknown) => ({
    projectId,
    teamId,
  })).answers<unknown>(),
  iosPushAuto: request(iosPushChannels.auto, (projectId: unknown) => projectId).answers<unknown>(),
  iosPushBackend: request(iosPushChannels.backend, (request: unknown) => request).answers<unknown>(),
  iosPushBrowser: request(iosPushChannels.browser, (projectId: unknown, teamId: unknown) => ({
    projectId,
    teamId,
  })).answers<unknown>(),
  iosPushVerify: request(iosPushChannels.verify, (projectId: unknown, teamId: unknown) => ({
    projectId,
    teamId,
  })).answers<unknown>(),
  iosPushRemove: request(iosPushChannels.remove, (projectId: unknown) => projectId).answers<unknown>(),
  iosPushCopy: request(iosPushChannels.copy, (projectId: unknown, what: unknown) => ({
    projectId,
    what,
  })).answers<unknown>(),
  tfTesters: request(testerChannels.list, (projectId: unknown) => projectId).answers<unknown>(),
  tfTestersAdd: request(testerChannels.add, (projectId: unknown, emails: unknown) => ({
    projectId,
    emails,
  })).answers<unknown>(),
  tfTestersNotify: request(testerChannels.notify, (projectId: unknown) => projectId).answers<unknown>(),
  tfTestersRemove: request(testerChannels.remove, (projectId: unknown, email: unknown) => ({
    projectId,
    email,
  })).answers<unknown>(),
  reviewAttachments: request(reviewVideoChannels.list, (projectId: unknown) => projectId).answers<unknown>(),
  reviewVideoUpload: request(
    reviewVideoChannels.upload,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  reviewDocs: request(reviewVideoChannels.docs, (projectId: unknown) => projectId).answers<unknown>(),
  onReviewVideoProgress: event<unknown>(reviewVideoChannels.progress),
};
