/*
 * Describes the page's requests for store credentials, release material, review logins and the
 * steps of getting an app onto Google Play. Arguments pass through a packing function to a
 * channel, and two members are events that carry progress or status back to a listener. Channels
 * come from `ipcChannels` and, for production access and grants, from `prodAccessChannels`. The
 * shape a handler receives isn't uniform here: it may be a bare value, a record or separate
 * arguments, so a member and its handler must be changed together.
 */
import { ipcChannels, prodAccessChannels } from './channels.ts';
import { apart, event, request } from './contract.ts';

/**
 * `prodAccessSave`, `prodAccessSubmit` and `playGrantRequest` use `apart`, so their handlers get
 * two arguments; `createReviewLogin` wraps even its single value in a record. Defaults fill in
 * only for `undefined`, and some stand before other parameters: `captureReleaseShots('p',
 * undefined, 'de')` keeps `max` at 8 and sets the language, whereas `captureReleaseShots('p',
 * 'de')` would send `max: 'de'`. `refresh` and `retry` become false in the same way.
 * `suggestReleaseListing` and `suggestReleaseChoices` share one channel, so its handler has to
 * serve both. The credential members are keyed by `platform`, not by project.
 */
export const playStore = {
  storeCredList: request(ipcChannels.storeCredList).answers<unknown>(),
  storeAccess: request(ipcChannels.storeAccess, (platform: unknown) => platform).answers<unknown>(),
  storeCredSet: request(ipcChannels.storeCredSet, (platform: unknown, data: unknown) => ({
    platform,
    data,
  })).answers<unknown>(),
  storeCredDelete: request(ipcChannels.storeCredDelete, (platform: unknown) => platform).answers<unknown>(),
  storeCredShare: request(ipcChannels.storeCredShare, (platform: unknown, shared: unknown) => ({
    platform,
    shared,
  })).answers<unknown>(),
  storeCredLinkConfirm: request(
    ipcChannels.storeCredLinkConfirm,
    (platform: unknown, linkConfirm: unknown) => ({ platform, linkConfirm }),
  ).answers<unknown>(),
  storeAppSet: request(ipcChannels.storeAppSet, (projectId: unknown, ascAppId: unknown) => ({
    projectId,
    ascAppId,
  })).answers<unknown>(),
  storeAscCreate: request(ipcChannels.storeAscCreate, (projectId: unknown, fields: unknown) => ({
    projectId,
    fields,
  })).answers<unknown>(),
  storePackageGet: request(ipcChannels.storePackageGet, (projectId: unknown) => projectId).answers<unknown>(),
  storePackageSet: request(ipcChannels.storePackageSet, (projectId: unknown, androidPackage: unknown) => ({
    projectId,
    androidPackage,
  })).answers<unknown>(),
  uploadReleaseScreenshot: request(
    ipcChannels.releaseScreenshot,
    (projectId: unknown, screenshot: unknown) => ({ projectId, screenshot }),
  ).answers<unknown>(),
  createReviewLogin: request(ipcChannels.releaseReviewLogin, (projectId: unknown) => ({
    projectId,
  })).answers<unknown>(),
  publishReleasePrivacy: request(
    ipcChannels.releasePrivacyPublish,
    (projectId: unknown, language: unknown, supportEmail: unknown, appName: unknown) => ({
      projectId,
      language,
      supportEmail,
      appName,
    }),
  ).answers<unknown>(),
  captureReleaseShots: request(
    ipcChannels.releaseCaptureShots,
    (projectId: unknown, max = 8, language: unknown, device: unknown) => ({
      projectId,
      max,
      language,
      device,
    }),
  ).answers<unknown>(),
  reviewPlaytest: request(ipcChannels.reviewPlaytest, (projectId: unknown) => projectId).answers<unknown>(),
  renderReleaseFeatureGraphic: request(
    ipcChannels.releaseFeatureGraphic,
    (projectId: unknown, title: unknown, tagline: unknown) => ({ projectId, title, tagline }),
  ).answers<unknown>(),
  releaseFeatures: request(ipcChannels.releaseFeatures, (projectId: unknown) => projectId).answers<unknown>(),
  releaseIcon: request(ipcChannels.releaseIcon, (projectId: unknown) => projectId).answers<unknown>(),
  storeVersionNext: request(
    ipcChannels.storeVersionNext,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  testerPool: request(ipcChannels.testerPool, (request: unknown) => request).answers<unknown>(),
  releaseWorkflow: request(
    ipcChannels.releaseWorkflow,
    (projectId: unknown, refresh = false, credential: unknown) => ({ projectId, refresh, credential }),
  ).answers<unknown>(),
  suggestReleaseListing: request(
    ipcChannels.releaseListingSuggest,
    (projectId: unknown, language: unknown) => ({ projectId, language }),
  ).answers<unknown>(),
  suggestReleaseChoices: request(
    ipcChannels.releaseListingSuggest,
    (projectId: unknown, language: unknown, field: unknown, hint: unknown) => ({
      projectId,
      language,
      field,
      hint,
    }),
  ).answers<unknown>(),
  saveReleaseDraft: request(
    ipcChannels.releaseDraftSave,
    (projectId: unknown, draft: unknown, revision: unknown, draftOnly: unknown) => ({
      projectId,
      draft,
      revision,
      draftOnly,
    }),
  ).answers<unknown>(),
  requestReleaseAction: request(
    ipcChannels.releaseAction,
    (projectId: unknown, action: unknown, revision: unknown, credential: unknown, retry = false) => ({
      projectId,
      action,
      revision,
      credential,
      retry,
    }),
  ).answers<unknown>(),
  playCreation: request(ipcChannels.playCreation, (projectId: unknown) => projectId).answers<unknown>(),
  requestPlayCreation: request(
    ipcChannels.playCreationRequest,
    (projectId: unknown, credential: unknown) => ({ projectId, credential }),
  ).answers<unknown>(),
  playLogin: request(ipcChannels.playLogin).answers<unknown>(),
  playLoginDone: request(ipcChannels.playLoginDone).answers<unknown>(),
  openPlayConsole: request(ipcChannels.playOpen, (url: unknown) => url).answers<unknown>(),
  runOwnPlayTasks: request(ipcChannels.playOwnTasks).answers<unknown>(),
  createPlayAppLocal: request(
    ipcChannels.playCreationLocal,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  onPlayCreationLocalStatus: event<unknown>(ipcChannels.playCreationLocalStatus),
  confirmPlayCreation: request(ipcChannels.playCreationConfirm, (projectId: unknown, consent: unknown) => ({
    projectId,
    consent,
  })).answers<unknown>(),
  onReleaseShotsProgress: event<unknown>(ipcChannels.releaseShotsProgress),
  prodAccessState: request(prodAccessChannels.state, (projectId: unknown) => projectId).answers<unknown>(),
  prodAccessDraft: request(prodAccessChannels.draft, (projectId: unknown) => projectId).answers<unknown>(),
  prodAccessSave: request(prodAccessChannels.save, (projectId: unknown, answers: unknown) =>
    apart(projectId, answers),
  ).answers<unknown>(),
  prodAccessSubmit: request(prodAccessChannels.submit, (projectId: unknown, answers: unknown) =>
    apart(projectId, answers),
  ).answers<unknown>(),
  playGrantState: request(
    prodAccessChannels.grantState,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  playGrantRequest: request(prodAccessChannels.grant, (projectId: unknown, retry: unknown) =>
    apart(projectId, retry),
  ).answers<unknown>(),
};
