import type { TestflightTester } from '../../shared/bridge/areas/release/app-store.ts';
import type { CloudBuild } from '../../shared/records/publishing/cloud-app.ts';
import type { Rejection, ReviewOutcome } from './stores/app-store/app-store-record.ts';

/** What a test or a curious person can turn, through `startCloud` or the control address. */
export interface CloudSettings {
  accessTokenMs: number;
  refreshTokenMs: number;
  /** How long a replaced refresh token is still taken: the client asks again when an answer got lost. */
  replacedTokenMs: number;
  codeMs: number;
  nonceMs: number;
  minVersion: { minVersion: string; note?: string } | null;
  maxApps: number | null;
  maxUploadBytes: number;
  /** How long the address of an upload or a download works. */
  uploadMs: number;
  /** Without it a Next.js site is live at once, as a page that names its deployment. */
  buildSites: boolean;
  /** How long a site's server or a database runs on after its last use. */
  idleMs: number;
  /** How long a domain takes to be verified, and again to be configured. */
  domainStepMs: number;
  /** How long an archived database takes to come back. */
  restoreMs: number;
  defaultModel: string;
  visionModels: string[];
  quality: Record<string, unknown>;
  /** Pages of the own computer and network are read only when a test asks for it. */
  fetchPrivatePages: boolean;
  /** The encyclopedia that answers web searches; `{language}` is zh, en or id. */
  searchUrl: string;
  buildMs: number;
  /** A store's review takes as long again. */
  submissionMs: number;
  /** How the builds and submissions end that begin from now on. */
  buildFailure: Pick<CloudBuild, 'error' | 'failure_summary' | 'failure_plain' | 'failure_fix_hint'> | null;
  submissionFailure: string | null;
  testflightFailure: { stage: 'rejected' | 'failed'; error?: string } | null;
  testerState: TestflightTester['state'];
  /** How long Apple's reviewers have a version. Preparing it takes `submissionMs`, a withdrawal or release a third. */
  appReviewMs: number;
  /** How the reviews end that begin from now on, and what a failed or a rejected one says. */
  appReviewOutcome: ReviewOutcome;
  appReviewError: string;
  appRejection: Rejection;
  /** An Apple key is taken only together with a distribution certificate. */
  appleCertLimit: boolean;
  /** The stores know no app until it is registered: by the person, or by the platform. */
  storeAppMissing: 'own' | 'shared' | null;
  /** An app that both stores had before the platform heard of it. */
  liveBefore: { name: string; version: string; code: number } | null;
  /** The hosted store accounts are open to all, or to those who have asked, or refuse them. */
  hostedAccess: 'open' | 'asked' | 'refused';
  /** How long a task in the hosted Play Console takes. Its holder's consent and a listing's push take half. */
  storeTaskMs: number;
  /** Every task waits until it is confirmed on the page that a mail leads to. */
  storeTasksWait: boolean;
  /** How the hosted tasks and the pushes end that begin from now on. */
  storeTaskFailure: string | null;
  listingPushFailure: string | null;
  /** Google Play refuses the service account until it is granted the app. */
  playForbidden: boolean;
  /** How long one day of a closed test takes. */
  testDayMs: number;
  /** Billing waits for the holder of a shared store account. */
  billingWaits: boolean;
  /** The platform runs the backends of products that were brought in; else they are the person's own. */
  managesBackends: boolean;
}

const minute = 60_000;

export const defaultSettings: CloudSettings = {
  accessTokenMs: 60 * minute,
  refreshTokenMs: 30 * 24 * 60 * minute,
  replacedTokenMs: minute,
  codeMs: 10 * minute,
  nonceMs: 10 * minute,
  minVersion: null,
  maxApps: null,
  maxUploadBytes: 100 * 1024 * 1024,
  uploadMs: 30 * minute,
  buildSites: true,
  idleMs: 5 * minute,
  domainStepMs: 20_000,
  restoreMs: 3_000,
  defaultModel: 'deepseek-flash',
  visionModels: ['deepseek-flash', 'glm-5.3-flash', 'deepseek-v4-flash-vision-exp'],
  quality: {},
  fetchPrivatePages: false,
  searchUrl: 'https://{language}.wikipedia.org/w/api.php',
  buildMs: 20_000,
  submissionMs: 9_000,
  buildFailure: null,
  submissionFailure: null,
  testflightFailure: null,
  testerState: 'waiting',
  appReviewMs: 20_000,
  appReviewOutcome: 'released',
  appReviewError: 'The app is missing required pricing',
  appRejection: {
    ascState: 'REJECTED',
    reasons: [{ section: '2.1.0 Performance: App Completeness', description: 'Information Needed' }],
    text: [
      'This message comes from the local stand-in. No reviewer has seen your app.',
      'We were unable to sign in. Please reply with a demo account that gives access to all features.',
    ].join('\n\n'),
  },
  appleCertLimit: false,
  storeAppMissing: null,
  liveBefore: null,
  hostedAccess: 'open',
  storeTaskMs: 6_000,
  storeTasksWait: false,
  storeTaskFailure: null,
  listingPushFailure: null,
  playForbidden: false,
  testDayMs: 5_000,
  billingWaits: false,
  managesBackends: false,
};
