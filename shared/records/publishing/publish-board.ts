import type { CommitSummary } from '../commit-summary.ts';
import type { PublishPlatform, PublishSource, StorePlatform } from '../product-code.ts';
import type { CloudBuild } from './cloud-app.ts';

/** How far a product is on the way to its users, target by target. */
export interface BoardReport {
  source: PublishSource;
  rows: BoardRow[];
  repoUnreachable: boolean;
  /** Commits that the repository has and the project lacks; null when that can't be told. */
  newCommits: number | null;
  /** Those of them that touch shared packages, and these packages' folders. */
  sharedCommits: number;
  sharedPaths: string[];
  head: CommitSummary | null;
  /** The newest commit that the project lacks. */
  latest: CommitSummary | null;
  /** Fix branches that still hold changes. */
  unpushedFixes: string[];
  pushedFixes: string[];
  check: CheckResult | null;
  builds: BoardBuild[];
  buildsUnavailable?: true;
  /** A build is on its way to TestFlight; with `tfCloudUpload` the cloud hands it in. */
  tfAutoUpload: boolean;
  tfCloudUpload: boolean;
}

export type BoardBuild = CloudBuild & { commit?: CommitSummary };

export type BoardRow =
  | { target: 'web'; status: 'live' | 'none'; detail?: string; codeAhead: 0 }
  | { target: StorePlatform; status: 'unsupported'; codeAhead: 0 }
  | StoreBoardRow;

export interface StoreBoardRow {
  target: StorePlatform;
  status: 'none' | 'ready' | 'failed' | 'building';
  /** The version in the store. */
  live: string | null;
  /** What the next build will carry. */
  version?: string;
  buildNumber?: string;
  build?: BoardBuild;
  /** Commits to the app since that build. */
  codeAhead: number;
  /** Those that changed the product itself; absent when that can't be told. */
  codeSince?: number;
}

export interface CheckResult {
  at: string;
  /** Tells what was checked: the result holds as long as it stays the same. */
  stamp?: string;
  items: CheckItem[];
}

/** One thing that a store or the web asks of a product. */
export interface CheckItem {
  /** A dotted name such as `android.targetSdk`. */
  id: string;
  target: PublishPlatform;
  /** `block`: the release is refused until this is put right. */
  severity: 'block' | 'warn' | 'info';
  status: 'pass' | 'fail' | 'skip';
  title: string;
  detail: string;
  fix?: CheckFix;
  /** It passes because the person said that the accounts are managed elsewhere. */
  waived?: true;
}

export interface CheckFix {
  files: string[];
  howTo: string;
  /** The agent can do it. */
  aiFixable: boolean;
  action?: CheckAction;
  /** What the action works on: permissions, payment packages or variables. */
  keys?: string[];
  /** The declaration that the action writes. */
  kind?: DeclarationKind;
}

/** What one click in the window does about a finding. */
export type CheckAction =
  'blockPermissions' | 'permissionDeclaration' | 'tabletOff' | 'pickIcon' | 'reviewNote' | 'openEnv';

/** A permission whose use has to be explained to Google Play. */
export type DeclarationKind = 'media' | 'backgroundLocation' | 'contacts' | 'smsCallLog';

export interface DeclarationDraft {
  text: string;
  /** The app could do without the permission. */
  notCore: boolean;
}

/** Asks the agent to put one problem right. */
export interface FixRequest {
  /** A check's id, `build-ios` or `build-android`, or another screen's own. */
  id: string;
  title: string;
  detail: string;
  howTo?: string;
  files?: string[];
  /** The failed build that it is about. */
  buildId?: string;
}

export type FixPushResult = { branch: string } & (
  | { outcome: 'nochange' | 'local' | 'pushed' }
  | { outcome: 'failed'; error: string; needToken?: true }
);

/** What a repair of a build took away from the app although it was told not to. */
export interface GuardReport {
  violations: GuardViolation[];
  /** Other files that the repair changed. */
  otherFiles?: number;
  pending?: { item: FixRequest; at: string };
  /** The files of the whole turn, while it can still be taken back. */
  turnFiles?: string[];
  /** There is nothing to compare with. */
  missing?: true;
}

export type GuardViolation =
  | { kind: 'dep' | 'plugin' | 'appleSignIn' | 'entitlement'; name: string }
  | { kind: 'eas'; name: string; from?: string; to?: string };

/** Something odd in an app's configuration. */
export type DoctorFinding = { kind: 'appleSignIn' } | { kind: 'eas'; keys: string[] };
