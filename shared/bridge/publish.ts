import type {
  CloudAppDetail,
  CloudBuild,
  CloudDeployment,
  CloudSubmission,
  SubmitTrack,
} from '../records/cloud-app.ts';
import type { CommitSummary } from '../records/commit-summary.ts';
import type {
  AndroidSigning,
  PublishTarget,
  StackCandidate,
  StorePlatform,
} from '../records/product-code.ts';
import type { ProjectRecord } from '../records/project.ts';
import type {
  BoardReport,
  CheckResult,
  DeclarationDraft,
  DeclarationKind,
  DoctorFinding,
  FixPushResult,
  FixRequest,
  GuardReport,
} from '../records/publish-board.ts';
import type { PrivacyItem } from '../records/store-choices.ts';
import type {
  PendingSubmission,
  StoreAccountChoice,
  StoreBlock,
  SubmitResult,
} from '../records/submission.ts';
import { fixGuardChannels, ipcChannels, oversizeChannels, publishChannels } from './channels.ts';
import { apart, event, request } from './contract.ts';

/** An existing product to bring in: its repository, its folder, or its website to wrap into an app. */
export type StagingSource =
  | { origin: 'repo'; url: string; branch?: string; token?: string }
  | { origin: 'folder'; path: string }
  | { origin: 'url'; siteUrl: string };

export interface StagedImport {
  /** Names the staged copy from now on. */
  token: string;
  candidates: StackCandidate[];
  suggestedName: string;
}

export interface PublishCreateRequest {
  token: string;
  name: string;
  appRoot: string;
  targets: PublishTarget[];
  androidSigning?: AndroidSigning;
}

/** What a folder seems to hold. */
export interface FolderVerdict {
  /** A finished website, an app, code to rework, or only material for a new product. */
  verdict: 'site' | 'app' | 'code' | 'materials' | 'unsure';
  /** The folder it is about, `.` for the whole. */
  dir: string;
  summary: string;
  /** Other folders that it could be about. */
  options?: string[];
  by: 'rules' | 'ai';
}

export interface RepoSyncResult {
  status: 'local' | 'failed' | 'updated' | 'ahead' | 'up-to-date';
  pulled: number;
  head: CommitSummary | null;
  /** The rest only when it failed. */
  error?: string;
  needToken?: boolean;
  conflict?: string[];
}

export type BuildOutcome =
  | { ok: true; build: CloudBuild; pulled?: number }
  | { ok: false; code: 'sync_failed'; message: string; needToken: boolean; conflict?: string[] }
  | { ok: false; code: 'preflight_failed'; message: string; detail: string }
  | { ok: false; code: 'android_keystore_missing'; message: string };

/** A build that another device asked for begins or ends, or a build has reached TestFlight. */
export type RemoteBuildEvent = { projectId: string; target: StorePlatform } & (
  | { phase: 'start' }
  | { phase: 'end'; ok: boolean; error?: string }
);

/** The key that signs an app's uploads to Google Play. */
export interface KeystoreSummary {
  exists: boolean;
  key_alias?: string;
  cert_sha1?: string;
  /** The certificate to show Google Play, after a new key was made. */
  cert_pem?: string;
}

export interface KeystoreForm {
  storePassword: string;
  keyAlias?: string;
  keyPassword?: string;
  replace?: boolean;
}

/** Progress of a publish or a build; the last one of each says `finished`. */
export interface PublishEvent {
  type: 'publish';
  projectId: string;
  phase: 'packing' | 'uploading' | CloudDeployment['status'];
  /** What is uploaded: the number of files, all bytes, and those sent. */
  files?: number;
  bytes?: number;
  sent?: number;
  /** Variables copied to the cloud. */
  envSynced?: number;
  /** It is about an app's server. */
  backend?: true;
  deploymentId?: string;
  url?: string | null;
  error?: string | null;
  finished?: true;
}

/** The publish or build that is under way for a project. */
export type PublishInflight = { startedAt: number; last: PublishEvent | null } & (
  | { kind: 'publish' }
  | { kind: 'build'; profile: CloudBuild['profile'] }
);

/** The beginning of a turn, to tell its commit from others. */
export interface TurnMark {
  since: number;
  /** The newest commit before it. */
  base: string | null;
}

/** Why a product is too large to upload, and what could be left out. */
export interface OversizeReport {
  bytes: number;
  limit: number;
  items: OversizeItem[];
  /** Paths worth leaving out. */
  suggested: string[];
  /** What is left out already, as it stands in `.tovaignore`. */
  excluded: string[];
}

export interface OversizeItem {
  path: string;
  dir: boolean;
  bytes: number;
  files: number;
  kind: 'media' | 'design' | 'archive' | 'app' | 'doc' | 'code' | 'data' | 'other';
  /** A file that refers to it. */
  usedIn: string | null;
  canExclude: boolean;
}

export const publish = {
  publishPrepare: request(publishChannels.prepare, (source: StagingSource) => source).answers<StagedImport>(),
  /** Takes a folder of this computer or a staged copy. */
  folderScan: request(
    publishChannels.folderScan,
    (location: { path: string } | { token: string }) => location,
  ).answers<FolderVerdict>(),
  publishDiscard: request(publishChannels.discard, (token: string) => token).answers<void>(),
  publishCreate: request(
    publishChannels.create,
    (request: PublishCreateRequest) => request,
  ).answers<ProjectRecord>(),
  publishBoard: request(publishChannels.board, (projectId: string) => projectId).answers<BoardReport>(),
  /** With `cached` the last result does, unless something changed. */
  publishCheck: request(publishChannels.check, (projectId: string, cached?: boolean) =>
    apart(projectId, cached),
  ).answers<CheckResult>(),
  /** Answers what to tell the agent, and the branch for its changes (empty when they need none). */
  publishFix: request(publishChannels.fix, (projectId: string, item: FixRequest) => ({
    projectId,
    item,
  })).answers<{ branch: string; prompt: string }>(),
  publishFixDone: request(publishChannels.fixDone, (projectId: string, branch: string) => ({
    projectId,
    branch,
  })).answers<FixPushResult>(),
  /** `resumed`: looks again after a restart. */
  publishFixGuard: request(fixGuardChannels.fixGuard, (projectId: string, resumed?: boolean) =>
    apart(projectId, resumed),
  ).answers<GuardReport>(),
  publishFixGuardDone: request(
    fixGuardChannels.fixGuardDone,
    (projectId: string) => projectId,
  ).answers<void>(),
  publishFixGuardUndo: request(
    fixGuardChannels.fixGuardUndo,
    (projectId: string) => projectId,
  ).answers<GuardReport>(),
  publishFixGuardUndoTurn: request(
    fixGuardChannels.fixGuardUndoTurn,
    (projectId: string) => projectId,
  ).answers<GuardReport>(),
  /** The files that taking the turn back would restore, or null when it is too late. */
  publishTurnUndoable: request(
    fixGuardChannels.turnUndoable,
    (projectId: string, sha: string, turn: TurnMark) => ({ projectId, sha, turn }),
  ).answers<string[] | null>(),
  publishTurnUndo: request(
    fixGuardChannels.turnUndo,
    (projectId: string, sha: string, title: string, turn: TurnMark) => ({ projectId, sha, title, turn }),
  ).answers<string[]>(),
  /** Tries the build here; null when it works. */
  publishFixVerify: request(fixGuardChannels.fixVerify, (projectId: string, target: StorePlatform) => ({
    projectId,
    target,
  })).answers<{ message: string; detail: string } | null>(),
  publishDoctor: request(fixGuardChannels.doctor, (projectId: string) => projectId).answers<
    DoctorFinding[]
  >(),
  publishDoctorDismissEas: request(
    fixGuardChannels.doctorDismissEas,
    (projectId: string) => projectId,
  ).answers<DoctorFinding[]>(),
  publishDoctorRestoreEas: request(
    fixGuardChannels.doctorRestoreEas,
    (projectId: string) => projectId,
  ).answers<DoctorFinding[]>(),
  publishRepush: request(publishChannels.repush, (projectId: string, branch: string, token?: string) => ({
    projectId,
    branch,
    token,
  })).answers<FixPushResult>(),
  publishSync: request(publishChannels.sync, (projectId: string) => projectId).answers<RepoSyncResult>(),
  publishRepoVisibility: request(publishChannels.repoVisibility, (host: string, path: string) => ({
    host,
    path,
  })).answers<'public' | 'private' | 'unknown'>(),
  /** The app's accounts are given out elsewhere, so it needs no sign-up of its own. */
  publishSetAccountsManaged: request(publishChannels.accountsManaged, (projectId: string, on: boolean) => ({
    projectId,
    on,
  })).answers<void>(),
  publishDiscardFix: request(publishChannels.discardFix, (projectId: string, branch: string) => ({
    projectId,
    branch,
  })).answers<void>(),
  /** An empty version goes back to the one in the code. */
  publishSetVersion: request(publishChannels.setVersion, (projectId: string, version: string) => ({
    projectId,
    version,
  })).answers<void>(),
  /** Publishes the text, or one written by the cloud when there is neither; answers the policy's address. */
  publishPrivacy: request(publishChannels.privacy, (projectId: string, url?: string, text?: string) => ({
    projectId,
    url,
    text,
  })).answers<string>(),
  publishPrivacyDraft: request(publishChannels.privacyDraft, (projectId: string) => projectId).answers<{
    text: string;
    email: string;
  }>(),
  /** Blocks the photo and video permissions unless others are named. */
  publishMediaBlock: request(publishChannels.mediaBlock, (projectId: string, perms?: string[]) =>
    perms ? { projectId, perms } : projectId,
  ).answers<void>(),
  /** Explains the photo and video permissions unless another kind is named. */
  publishMediaDraft: request(publishChannels.mediaDraft, (projectId: string, kind?: DeclarationKind) =>
    kind ? { projectId, kind } : projectId,
  ).answers<DeclarationDraft>(),
  publishConfigFix: request(publishChannels.configFix, (projectId: string, op: 'tabletOff') => ({
    projectId,
    op,
  })).answers<void>(),
  appPrivacySuggest: request(publishChannels.appPrivacySuggest, (projectId: string) => projectId).answers<
    PrivacyItem[]
  >(),
  publishAddTarget: request(
    publishChannels.addTarget,
    (projectId: string, target: PublishTarget, signing?: AndroidSigning) => ({ projectId, target, signing }),
  ).answers<void>(),
  publishSetToken: request(publishChannels.setToken, (projectId: string, token: string) => ({
    projectId,
    token,
  })).answers<void>(),
  /** False when the repository is not on GitHub or no account is connected. */
  publishUseGithub: request(publishChannels.useGithub, (projectId: string) => projectId).answers<boolean>(),
  publishBuild: request(publishChannels.build, (projectId: string, target: StorePlatform) => ({
    projectId,
    target,
  })).answers<BuildOutcome>(),
  onPublishRemoteBuild: event<RemoteBuildEvent>(publishChannels.remoteBuild),
  publishSubmit: request(
    publishChannels.submit,
    (projectId: string, buildId: string, track: SubmitTrack) => ({ projectId, buildId, track }),
  ).answers<CloudSubmission | { blocked: StoreBlock }>(),
  publishKeystore: request(
    publishChannels.keystoreGet,
    (projectId: string) => projectId,
  ).answers<KeystoreSummary>(),
  /** Asks for the file; null when the person cancels. */
  publishUploadKeystore: request(publishChannels.keystore, (projectId: string, fields: KeystoreForm) => ({
    ...fields,
    projectId,
  })).answers<KeystoreSummary | null>(),
  publishGenerateKey: request(publishChannels.generateKey, (projectId: string, replace: boolean) => ({
    projectId,
    replace,
  })).answers<KeystoreSummary>(),
  /** False when the person cancels. */
  publishSavePem: request(publishChannels.savePem, (pem: string) => pem).answers<boolean>(),
  publishStart: request(ipcChannels.publishStart, (projectId: string, slug?: string, slugAuto?: boolean) => ({
    projectId,
    slug,
    slugAuto,
  })).answers<{ deployment: CloudDeployment; detail: CloudAppDetail }>(),
  publishInflight: request(
    ipcChannels.publishInflight,
    (projectId: string) => projectId,
  ).answers<PublishInflight | null>(),
  onPublishEvent: event<PublishEvent>(ipcChannels.publishEvent),
  /** A test build for Android unless told otherwise; `force` refuses a mere update of the code. */
  buildStart: request(
    ipcChannels.buildStart,
    (projectId: string, platform?: StorePlatform, profile?: CloudBuild['profile'], force?: boolean) => ({
      projectId,
      platform,
      profile,
      force,
    }),
  ).answers<CloudBuild>(),
  buildGet: request(ipcChannels.buildGet, (projectId: string, buildId: string) => ({
    projectId,
    buildId,
  })).answers<CloudBuild>(),
  buildList: request(ipcChannels.buildList, (projectId: string) => projectId).answers<CloudBuild[]>(),
  /** A build that is still running is only cancelled. */
  buildRemove: request(ipcChannels.buildRemove, (projectId: string, buildId: string) => ({
    projectId,
    buildId,
  })).answers<{ deleted: true } | { deleted: false; build: CloudBuild }>(),
  /** Without a build the newest one that fits is submitted, or one is made first. */
  submitStart: request(
    ipcChannels.submitStart,
    (
      projectId: string,
      buildId: string | undefined,
      track: SubmitTrack,
      credential?: StoreAccountChoice,
    ) => ({ projectId, buildId, track, credential }),
  ).answers<SubmitResult>(),
  submitGet: request(ipcChannels.submitGet, (projectId: string, submissionId: string) => ({
    projectId,
    submissionId,
  })).answers<CloudSubmission>(),
  submitList: request(ipcChannels.submitList, (projectId: string) => projectId).answers<CloudSubmission[]>(),
  submitPending: request(
    ipcChannels.submitPending,
    (projectId: string) => projectId,
  ).answers<PendingSubmission | null>(),
  submitCancelAuto: request(ipcChannels.submitCancelAuto, (projectId: string) => projectId).answers<void>(),
  /** Null unless the last upload was too large. */
  oversizeReport: request(
    oversizeChannels.report,
    (projectId: string) => projectId,
  ).answers<OversizeReport | null>(),
  oversizeExclude: request(oversizeChannels.exclude, (projectId: string, paths: string[]) => ({
    projectId,
    paths,
  })).answers<OversizeReport | null>(),
  oversizeRestore: request(oversizeChannels.restore, (projectId: string, lines: string[]) => ({
    projectId,
    lines,
  })).answers<OversizeReport | null>(),
};
