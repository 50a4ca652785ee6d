import type {
  AppStoreActionName,
  AppStoreExtras,
  AppStoreState,
} from '../../../records/publishing/app-store-release.ts';
import type {
  PushBackendRequest,
  PushBackendResult,
  PushKeyState,
  PushKeyValue,
} from '../../../records/publishing/push-key.ts';
import type { StoreCredential } from '../../../records/publishing/store-account.ts';
import {
  appleBindChannels,
  iosPushChannels,
  ipcChannels,
  reviewVideoChannels,
  testerChannels,
} from '../../channels.ts';
import { event, request } from '../../contract.ts';

/** Why Apple turned the app down. */
export type ReviewRejection =
  | { status: 'ok'; at: string | null; text: string; reasons: { section: string; description: string }[] }
  | { status: 'none' | 'login' }
  | { status: 'error'; message: string };

export interface PrivacyFailure {
  step: 'open' | 'read' | 'clear' | 'write' | 'publish' | 'other';
  reason: 'server' | 'network' | 'timeout' | 'session' | 'reload' | 'rejected' | 'unknown';
  /** The status with which a request failed. */
  status?: number;
  tries: number;
}

/** `auto`: filled in by itself. Otherwise the page is open for the person, unless they had done it already. */
export type PrivacyFillResult =
  { ok: true; auto: true } | { ok: true; auto: false; error?: string; failure?: PrivacyFailure };

/** The connection of the person's Apple developer account. */
export type AppleBindState =
  | { step: 'idle' | 'login' | 'keygen' | 'team' | 'canceled' }
  | { step: 'ask'; team: string; ask: AppleBindQuestion }
  | { step: 'binding' | 'done'; team: string }
  | { step: 'failed'; code: string; error: string };

export interface AppleBindQuestion {
  /** What is missing. */
  phone: boolean;
  teamId: boolean;
  /** Who is signed in at Apple. */
  name: string;
  email: string;
}

export interface TestflightTester {
  email: string;
  name?: string;
  /** `invited` has to accept first, `waiting` has not installed the app yet. */
  state: 'invited' | 'waiting' | 'installed';
}

export interface TestersAdded {
  testers: TestflightTester[];
  added: string[];
  invited: string[];
  skipped: string[];
  /** What is no address. */
  bad: string[];
  /** How many were written to. */
  mailed: number;
}

/** A file for Apple's reviewers. */
export interface ReviewAttachment {
  id: string;
  fileName: string;
  /** Apple's own word, such as `UPLOAD_COMPLETE`. */
  state: string;
}

export const appStore = {
  appStoreState: request(
    ipcChannels.appStoreState,
    (projectId: string) => projectId,
  ).answers<AppStoreState>(),
  appStoreSave: request(ipcChannels.appStoreSave, (projectId: string, extras: AppStoreExtras) => ({
    projectId,
    extras,
  })).answers<AppStoreExtras>(),
  appStoreAction: request(ipcChannels.appStoreAction, (projectId: string, action: AppStoreActionName) => ({
    projectId,
    action,
  })).answers<void>(),
  /** With `login` the person may sign in at Apple first. */
  appStoreRejection: request(ipcChannels.appStoreRejection, (ascAppId: string, login: boolean = false) => ({
    ascAppId,
    login,
  })).answers<ReviewRejection>(),
  /** With `done` the person has filled it in themselves. */
  appStorePrivacy: request(
    ipcChannels.appStorePrivacy,
    (projectId: string, ascAppId: string, hash: string, done: boolean = false) => ({
      projectId,
      ascAppId,
      hash,
      done,
    }),
  ).answers<PrivacyFillResult>(),
  appleBindStart: request(appleBindChannels.bindStart).answers<AppleBindState>(),
  appleBindState: request(appleBindChannels.bindGet).answers<AppleBindState>(),
  appleBindAnswer: request(
    appleBindChannels.bindAnswer,
    (answer: { phone?: string; teamId?: string }) => answer,
  ).answers<void>(),
  appleBindCancel: request(appleBindChannels.bindCancel).answers<void>(),
  onAppleBindState: event<AppleBindState>(appleBindChannels.bindState),
  applePreferShared: request(appleBindChannels.prefer, (preferShared: boolean) => preferShared).answers<
    StoreCredential[]
  >(),
  iosPushState: request(iosPushChannels.state, (projectId: string) => projectId).answers<PushKeyState>(),
  /** Asks for the key's file. */
  iosPushPick: request(iosPushChannels.pick, (projectId: string, teamId: string) => ({
    projectId,
    teamId,
  })).answers<{ state: PushKeyState } | { error: 'badTeam' | 'badFile' }>(),
  /** Has the cloud make a key; `manual`: only the person's own account can. */
  iosPushAuto: request(iosPushChannels.auto, (projectId: string) => projectId).answers<
    | { status: 'ready'; state: PushKeyState }
    | { status: 'pending' | 'manual' | 'failed'; error: string | null; teamId: string | null }
  >(),
  iosPushBackend: request(
    iosPushChannels.backend,
    (asked: PushBackendRequest) => asked,
  ).answers<PushBackendResult>(),
  /** Makes a key on Apple's site, where the person signs in. */
  iosPushBrowser: request(iosPushChannels.browser, (projectId: string, teamId?: string) => ({
    projectId,
    teamId,
  })).answers<
    { status: 'ready'; state: PushKeyState } | { status: 'canceled' } | { status: 'failed'; error: string }
  >(),
  iosPushVerify: request(iosPushChannels.verify, (projectId: string, teamId?: string) => ({
    projectId,
    teamId,
  })).answers<PushKeyState>(),
  iosPushRemove: request(iosPushChannels.remove, (projectId: string) => projectId).answers<PushKeyState>(),
  /** False when there is no such value. */
  iosPushCopy: request(iosPushChannels.copy, (projectId: string, what: PushKeyValue) => ({
    projectId,
    what,
  })).answers<boolean>(),
  tfTesters: request(testerChannels.list, (projectId: string) => projectId).answers<{
    testers: TestflightTester[];
    /** A proposal for the empty field. */
    suggest?: string;
  }>(),
  /** Takes the addresses as they were typed. */
  tfTestersAdd: request(testerChannels.add, (projectId: string, emails: string) => ({
    projectId,
    emails,
  })).answers<TestersAdded>(),
  /** How many were written to. */
  tfTestersNotify: request(testerChannels.notify, (projectId: string) => projectId).answers<number>(),
  tfTestersRemove: request(testerChannels.remove, (projectId: string, email: string) => ({
    projectId,
    email,
  })).answers<TestflightTester[]>(),
  reviewAttachments: request(reviewVideoChannels.list, (projectId: string) => projectId).answers<
    ReviewAttachment[]
  >(),
  /** Asks for the video. */
  reviewVideoUpload: request(reviewVideoChannels.upload, (projectId: string) => projectId).answers<
    { ok: true; fileName: string } | { ok: false; canceled: true }
  >(),
  /** The answer to Apple and what to show in the video, as the agent wrote them. */
  reviewDocs: request(reviewVideoChannels.docs, (projectId: string) => projectId).answers<{
    reply: string | null;
    script: string | null;
  }>(),
  /** In bytes. */
  onReviewVideoProgress: event<{ projectId: string; sent: number; total: number }>(
    reviewVideoChannels.progress,
  ),
};
