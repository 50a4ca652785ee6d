import type { CloudApp } from '../../../records/publishing/cloud-app.ts';
import type {
  AppFeatures,
  ListingSave,
  PlayCreationConsent,
  PlayCreationTask,
  PlayGrantState,
  ProductionAccessAnswers,
  ProductionAccessState,
  ReleaseActionName,
  ReleaseAsset,
  ReleaseDraft,
  ReleaseSaveResult,
  ReleaseWorkflow,
  ReviewLogin,
  TesterPool,
} from '../../../records/publishing/release-workflow.ts';
import type {
  AppleCredential,
  GoogleCredential,
  StoreAccessEntry,
  StoreCredential,
  StoreName,
} from '../../../records/publishing/store-account.ts';
import type {
  PlayCategory,
  PlayHealthFeature,
  StoreLanguage,
} from '../../../records/publishing/store-choices.ts';
import type { AscAppProposal, StoreAccountChoice } from '../../../records/publishing/submission.ts';
import { ipcChannels, prodAccessChannels } from '../../channels.ts';
import { apart, event, request } from '../../contract.ts';

export interface VersionPlan {
  current: string | null;
  next: string | null;
  /** The current version is in a store already. */
  willBump: boolean;
}

export interface ReleaseFeatures extends AppFeatures {
  /** The app seems to have a sign-in. */
  loginLikely: boolean;
  /** It was not made here. */
  external: boolean;
}

export interface StoreShotsResult {
  /** PNG data addresses. */
  shots: { path: string; dataUrl: string }[];
  skipped: number;
  /** One reason for each skipped page. */
  why?: string[];
  /** A browser can't show the app. */
  nativeOnly?: true;
}

export interface ReleaseShotsProgress {
  projectId: string;
  done: number;
  total: number;
  /** Still waiting for the preview. */
  phase?: 'preview';
}

/** The app as a reviewer would try it. */
export type PlaytestResult = { pages: number; clicked: number; problems: PlaytestProblem[] } & (
  | { status: 'ok' | 'problems' }
  | { status: 'skipped'; reason: 'nativeOnly' | 'noPreview' }
);

export interface PlaytestProblem {
  path: string;
  title?: string;
  kind: 'crash' | 'click' | 'error' | 'blank' | 'loading' | 'api';
  detail: string;
  /** The button after which it went wrong. */
  button?: string;
}

/** A store listing written by the agent's model. */
export interface ListingCopy {
  language: StoreLanguage;
  title: string;
  shortDescription: string;
  description: string;
  category?: PlayCategory;
  healthFeatures?: PlayHealthFeature[];
  iosSubtitle?: string;
  /** Joined by commas. */
  iosKeywords?: string;
  /** What only the person can know. */
  questions: string[];
}

export interface ListingChoice {
  id: PlayCategory | PlayHealthFeature;
  why?: string;
}

export interface ListingSuggestionRequest {
  projectId: string;
  language: StoreLanguage;
  choices?: { field: 'category' | 'health'; hint?: string };
}

export type TesterPoolRequest =
  | { action: 'state' | 'join' | 'leave' }
  | { action: 'pick'; exclude: string[]; max: number }
  | { action: 'notify' | 'invite'; projectId: string };

/** `pool` after reading, joining or leaving, `emails` after picking, `sent` and `failed` after writing to testers. */
export interface TesterPoolAnswer {
  pool?: TesterPool;
  emails?: string[];
  sent?: number;
  failed?: string[];
}

export interface PlayConsoleStatus {
  /** A project, `@login` for a mere sign-in, or `@tasks` for the person's own release tasks. */
  projectId: string;
  status: 'choose' | 'login' | 'creating' | 'running' | 'idle';
}

/** Both kinds of suggestion travel on one channel; its handler answers a list when `choices` are asked for. */
export const releaseSuggestion = request(
  ipcChannels.releaseListingSuggest,
  (asked: ListingSuggestionRequest) => asked,
).answers<ListingCopy | ListingChoice[]>();

export const playStore = {
  storeCredList: request(ipcChannels.storeCredList).answers<StoreCredential[]>(),
  /** Asks for access when a store is named. */
  storeAccess: request(ipcChannels.storeAccess, (platform?: StoreName) => platform).answers<
    StoreAccessEntry[]
  >(),
  storeCredSet: request(
    ipcChannels.storeCredSet,
    (platform: StoreName, data: GoogleCredential | AppleCredential) => ({ platform, data }),
  ).answers<StoreCredential[]>(),
  storeCredDelete: request(ipcChannels.storeCredDelete, (platform: StoreName) => platform).answers<
    StoreCredential[]
  >(),
  storeCredShare: request(ipcChannels.storeCredShare, (platform: StoreName, shared: boolean) => ({
    platform,
    shared,
  })).answers<StoreCredential[]>(),
  storeCredLinkConfirm: request(
    ipcChannels.storeCredLinkConfirm,
    (platform: StoreName, linkConfirm: boolean) => ({ platform, linkConfirm }),
  ).answers<StoreCredential[]>(),
  storeAppSet: request(ipcChannels.storeAppSet, (projectId: string, ascAppId: string | null) => ({
    projectId,
    ascAppId,
  })).answers<CloudApp>(),
  /** Registers the app in the App Store with the person's own account. */
  storeAscCreate: request(
    ipcChannels.storeAscCreate,
    (projectId: string, fields: AscAppProposal & { bundleId: string }) => ({ ...fields, projectId }),
  ).answers<{ ascAppId: string }>(),
  storePackageGet: request(ipcChannels.storePackageGet, (projectId: string) => projectId).answers<{
    package: string | null;
  }>(),
  /** Answers the name that the cloud really uses. */
  storePackageSet: request(ipcChannels.storePackageSet, (projectId: string, androidPackage: string) => ({
    projectId,
    androidPackage,
  })).answers<{ package: string }>(),
  /** Takes the image in base64. */
  uploadReleaseScreenshot: request(
    ipcChannels.releaseScreenshot,
    (projectId: string, screenshot: string) => ({ projectId, screenshot }),
  ).answers<ReleaseAsset>(),
  createReviewLogin: request(ipcChannels.releaseReviewLogin, (projectId: string) => ({
    projectId,
  })).answers<ReviewLogin>(),
  publishReleasePrivacy: request(
    ipcChannels.releasePrivacyPublish,
    (projectId: string, language: StoreLanguage, supportEmail: string, appName: string) => ({
      projectId,
      language,
      supportEmail,
      appName,
    }),
  ).answers<{ privacyUrl: string }>(),
  captureReleaseShots: request(
    ipcChannels.releaseCaptureShots,
    (projectId: string, max: number = 8, language?: StoreLanguage, device?: 'iphone') => ({
      projectId,
      max,
      language,
      device,
    }),
  ).answers<StoreShotsResult>(),
  reviewPlaytest: request(
    ipcChannels.reviewPlaytest,
    (projectId: string) => projectId,
  ).answers<PlaytestResult>(),
  /** A PNG data address. */
  renderReleaseFeatureGraphic: request(
    ipcChannels.releaseFeatureGraphic,
    (projectId: string, title: string, tagline: string) => ({ projectId, title, tagline }),
  ).answers<{ dataUrl: string }>(),
  releaseFeatures: request(
    ipcChannels.releaseFeatures,
    (projectId: string) => projectId,
  ).answers<ReleaseFeatures>(),
  releaseIcon: request(ipcChannels.releaseIcon, (projectId: string) => projectId).answers<{
    dataUrl: string | null;
  }>(),
  storeVersionNext: request(
    ipcChannels.storeVersionNext,
    (projectId: string) => projectId,
  ).answers<VersionPlan>(),
  testerPool: request(
    ipcChannels.testerPool,
    (asked: TesterPoolRequest) => asked,
  ).answers<TesterPoolAnswer>(),
  /** With `refresh` Google Play is asked afresh. */
  releaseWorkflow: request(
    ipcChannels.releaseWorkflow,
    (projectId: string, refresh: boolean = false, credential?: StoreAccountChoice) => ({
      projectId,
      refresh,
      credential,
    }),
  ).answers<ReleaseWorkflow>(),
  suggestReleaseListing: request(
    ipcChannels.releaseListingSuggest,
    (projectId: string, language: StoreLanguage): ListingSuggestionRequest => ({ projectId, language }),
  ).answers<ListingCopy>(),
  suggestReleaseChoices: request(
    ipcChannels.releaseListingSuggest,
    (
      projectId: string,
      language: StoreLanguage,
      field: 'category' | 'health',
      hint?: string,
    ): ListingSuggestionRequest => ({ projectId, language, choices: { field, hint } }),
  ).answers<ListingChoice[]>(),
  /** With `draftOnly` Google Play hears nothing of it yet. */
  saveReleaseDraft: request(
    ipcChannels.releaseDraftSave,
    (projectId: string, draft: ReleaseDraft, revision: number, draftOnly?: boolean) => ({
      projectId,
      draft,
      revision,
      draftOnly,
    }),
  ).answers<ReleaseSaveResult>(),
  requestReleaseAction: request(
    ipcChannels.releaseAction,
    (
      projectId: string,
      action: ReleaseActionName,
      revision: number,
      credential?: StoreAccountChoice,
      retry: boolean = false,
    ) => ({ projectId, action, revision, credential, retry }),
  ).answers<{ status: string; notified: boolean }>(),
  playCreation: request(
    ipcChannels.playCreation,
    (projectId: string) => projectId,
  ).answers<PlayCreationTask | null>(),
  requestPlayCreation: request(
    ipcChannels.playCreationRequest,
    (projectId: string, credential: StoreAccountChoice) => ({ projectId, credential }),
  ).answers<{ existed: boolean; notified: boolean }>(),
  playLogin: request(ipcChannels.playLogin).answers<{ developerId: string }>(),
  /** The person has signed in: no need to wait any longer. */
  playLoginDone: request(ipcChannels.playLoginDone).answers<void>(),
  openPlayConsole: request(ipcChannels.playOpen, (url: string) => url).answers<void>(),
  /** How many tasks there were to do. */
  runOwnPlayTasks: request(ipcChannels.playOwnTasks).answers<number>(),
  createPlayAppLocal: request(
    ipcChannels.playCreationLocal,
    (projectId: string) => projectId,
  ).answers<PlayCreationTask>(),
  onPlayCreationLocalStatus: event<PlayConsoleStatus>(ipcChannels.playCreationLocalStatus),
  confirmPlayCreation: request(
    ipcChannels.playCreationConfirm,
    (projectId: string, consent: PlayCreationConsent) => ({ projectId, consent }),
  ).answers<PlayCreationTask>(),
  onListingSaved: event<ListingSave>(ipcChannels.listingSaved),
  onReleaseShotsProgress: event<ReleaseShotsProgress>(ipcChannels.releaseShotsProgress),
  prodAccessState: request(
    prodAccessChannels.state,
    (projectId: string) => projectId,
  ).answers<ProductionAccessState>(),
  prodAccessDraft: request(
    prodAccessChannels.draft,
    (projectId: string) => projectId,
  ).answers<ProductionAccessState>(),
  prodAccessSave: request(prodAccessChannels.save, (projectId: string, answers: ProductionAccessAnswers) =>
    apart(projectId, answers),
  ).answers<ProductionAccessState>(),
  prodAccessSubmit: request(
    prodAccessChannels.submit,
    (projectId: string, answers: ProductionAccessAnswers) => apart(projectId, answers),
  ).answers<ProductionAccessState>(),
  playGrantState: request(
    prodAccessChannels.grantState,
    (projectId: string) => projectId,
  ).answers<PlayGrantState>(),
  playGrantRequest: request(prodAccessChannels.grant, (projectId: string, retry?: boolean) =>
    apart(projectId, retry),
  ).answers<PlayGrantState>(),
};
