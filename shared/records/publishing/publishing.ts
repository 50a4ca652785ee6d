import type { CommitSummary } from '../commit-summary.ts';
import type { AndroidSigning, PublishPlatform, StackCandidate, StorePlatform } from '../product-code.ts';
import type { CloudBuild, CloudDeployment } from './cloud-app.ts';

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
  targets: PublishPlatform[];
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

/** Refused for what the checkup finds too: its item `finding` has the remedy. */
export interface CheckRefusal {
  code: 'check_failed';
  message: string;
  finding: string;
}

export type BuildOutcome =
  | { ok: true; build: CloudBuild; pulled?: number }
  | { ok: false; code: 'sync_failed'; message: string; needToken: boolean; conflict?: string[] }
  | { ok: false; code: 'preflight_failed'; message: string; detail: string }
  | ({ ok: false } & CheckRefusal)
  | { ok: false; code: 'android_keystore_missing'; message: string };

/** A build that another device asked for begins or ends, or a build has reached TestFlight. */
export type RemoteBuildEvent = { projectId: string; target: StorePlatform } & (
  | { phase: 'start' }
  | { phase: 'end'; ok: boolean; error?: string; finding?: CheckRefusal['finding'] }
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
  /** When the work began, and when the cloud began with its part. */
  startedAt?: number;
  since?: number;
  /** The cloud hasn't answered for a while. */
  silent?: true;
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
