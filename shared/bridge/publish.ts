import { fixGuardChannels, ipcChannels, oversizeChannels, publishChannels } from './channels.ts';
import { apart, event, request } from './contract.ts';

export const publish = {
  publishPrepare: request(publishChannels.prepare, (source: unknown) => source).answers<unknown>(),
  folderScan: request(publishChannels.folderScan, (location: unknown) => location).answers<unknown>(),
  publishDiscard: request(publishChannels.discard, (token: unknown) => token).answers<unknown>(),
  publishCreate: request(publishChannels.create, (request: unknown) => request).answers<unknown>(),
  publishBoard: request(publishChannels.board, (projectId: unknown) => projectId).answers<unknown>(),
  publishCheck: request(publishChannels.check, (projectId: unknown, cached: unknown) =>
    apart(projectId, cached),
  ).answers<unknown>(),
  publishFix: request(publishChannels.fix, (projectId: unknown, item: unknown) => ({
    projectId,
    item,
  })).answers<unknown>(),
  publishFixDone: request(publishChannels.fixDone, (projectId: unknown, branch: unknown) => ({
    projectId,
    branch,
  })).answers<unknown>(),
  publishFixGuard: request(fixGuardChannels.fixGuard, (projectId: unknown, resumed: unknown) =>
    apart(projectId, resumed),
  ).answers<unknown>(),
  publishFixGuardDone: request(
    fixGuardChannels.fixGuardDone,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  publishFixGuardUndo: request(
    fixGuardChannels.fixGuardUndo,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  publishFixGuardUndoTurn: request(
    fixGuardChannels.fixGuardUndoTurn,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  publishTurnUndoable: request(
    fixGuardChannels.turnUndoable,
    (projectId: unknown, sha: unknown, turn: unknown) => ({ projectId, sha, turn }),
  ).answers<unknown>(),
  publishTurnUndo: request(
    fixGuardChannels.turnUndo,
    (projectId: unknown, sha: unknown, title: unknown, turn: unknown) => ({ projectId, sha, title, turn }),
  ).answers<unknown>(),
  publishFixVerify: request(fixGuardChannels.fixVerify, (projectId: unknown, target: unknown) => ({
    projectId,
    target,
  })).answers<unknown>(),
  publishDoctor: request(fixGuardChannels.doctor, (projectId: unknown) => projectId).answers<unknown>(),
  publishDoctorDismissEas: request(
    fixGuardChannels.doctorDismissEas,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  publishDoctorRestoreEas: request(
    fixGuardChannels.doctorRestoreEas,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  publishRepush: request(publishChannels.repush, (projectId: unknown, branch: unknown, token: unknown) => ({
    projectId,
    branch,
    token,
  })).answers<unknown>(),
  publishSync: request(publishChannels.sync, (projectId: unknown) => projectId).answers<unknown>(),
  publishRepoVisibility: request(publishChannels.repoVisibility, (host: unknown, path: unknown) => ({
    host,
    path,
  })).answers<unknown>(),
  publishSetAccountsManaged: request(publishChannels.accountsManaged, (projectId: unknown, on: unknown) => ({
    projectId,
    on,
  })).answers<unknown>(),
  publishDiscardFix: request(publishChannels.discardFix, (projectId: unknown, branch: unknown) => ({
    projectId,
    branch,
  })).answers<unknown>(),
  publishSetVersion: request(publishChannels.setVersion, (projectId: unknown, version: unknown) => ({
    projectId,
    version,
  })).answers<unknown>(),
  publishPrivacy: request(publishChannels.privacy, (projectId: unknown, url: unknown, text: unknown) => ({
    projectId,
    url,
    text,
  })).answers<unknown>(),
  publishPrivacyDraft: request(
    publishChannels.privacyDraft,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  publishMediaBlock: request(
    publishChannels.mediaBlock,
    (projectId: unknown, perms: unknown) => projectId,
  ).answers<unknown>(),
  publishMediaDraft: request(
    publishChannels.mediaDraft,
    (projectId: unknown, kind: unknown) => projectId,
  ).answers<unknown>(),
  publishConfigFix: request(publishChannels.configFix, (projectId: unknown, op: unknown) => ({
    projectId,
    op,
  })).answers<unknown>(),
  appPrivacySuggest: request(
    publishChannels.appPrivacySuggest,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  publishAddTarget: request(
    publishChannels.addTarget,
    (projectId: unknown, target: unknown, signing: unknown) => ({ projectId, target, signing }),
  ).answers<unknown>(),
  publishSetToken: request(publishChannels.setToken, (projectId: unknown, token: unknown) => ({
    projectId,
    token,
  })).answers<unknown>(),
  publishUseGithub: request(publishChannels.useGithub, (projectId: unknown) => projectId).answers<unknown>(),
  publishBuild: request(publishChannels.build, (projectId: unknown, target: unknown) => ({
    projectId,
    target,
  })).answers<unknown>(),
  onPublishRemoteBuild: event<unknown>(publishChannels.remoteBuild),
  publishSubmit: request(publishChannels.submit, (projectId: unknown, buildId: unknown, track: unknown) => ({
    projectId,
    buildId,
    track,
  })).answers<unknown>(),
  publishKeystore: request(publishChannels.keystoreGet, (projectId: unknown) => projectId).answers<unknown>(),
  publishUploadKeystore: request(publishChannels.keystore, (projectId: unknown, fields: unknown) => ({
    projectId,
    fields,
  })).answers<unknown>(),
  publishGenerateKey: request(publishChannels.generateKey, (projectId: unknown, replace: unknown) => ({
    projectId,
    replace,
  })).answers<unknown>(),
  publishSavePem: request(publishChannels.savePem, (request: unknown) => request).answers<unknown>(),
  publishStart: request(ipcChannels.publishStart, (projectId: unknown, slug: unknown, slugAuto: unknown) => ({
    projectId,
    slug,
    slugAuto,
  })).answers<unknown>(),
  publishInflight: request(ipcChannels.publishInflight, (projectId: unknown) => projectId).answers<unknown>(),
  onPublishEvent: event<unknown>(ipcChannels.publishEvent),
  buildStart: request(
    ipcChannels.buildStart,
    (projectId: unknown, platform: unknown, profile: unknown, force: unknown) => ({
      projectId,
      platform,
      profile,
      force,
    }),
  ).answers<unknown>(),
  buildGet: request(ipcChannels.buildGet, (projectId: unknown, buildId: unknown) => ({
    projectId,
    buildId,
  })).answers<unknown>(),
  buildList: request(ipcChannels.buildList, (projectId: unknown) => projectId).answers<unknown>(),
  buildRemove: request(ipcChannels.buildRemove, (projectId: unknown, buildId: unknown) => ({
    projectId,
    buildId,
  })).answers<unknown>(),
  submitStart: request(
    ipcChannels.submitStart,
    (projectId: unknown, buildId: unknown, track: unknown, credential: unknown) => ({
      projectId,
      buildId,
      track,
      credential,
    }),
  ).answers<unknown>(),
  submitGet: request(ipcChannels.submitGet, (projectId: unknown, submissionId: unknown) => ({
    projectId,
    submissionId,
  })).answers<unknown>(),
  submitList: request(ipcChannels.submitList, (projectId: unknown) => projectId).answers<unknown>(),
  submitPending: request(ipcChannels.submitPending, (projectId: unknown) => projectId).answers<unknown>(),
  submitCancelAuto: request(
    ipcChannels.submitCancelAuto,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  oversizeReport: request(oversizeChannels.report, (projectId: unknown) => projectId).answers<unknown>(),
  oversizeExclude: request(oversizeChannels.exclude, (projectId: unknown, paths: unknown) => ({
    projectId,
    paths,
  })).answers<unknown>(),
  oversizeRestore: request(oversizeChannels.restore, (projectId: unknown, lines: unknown) => ({
    projectId,
    lines,
  })).answers<unknown>(),
};
