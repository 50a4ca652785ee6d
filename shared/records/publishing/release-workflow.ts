/**
 * An app's way through Google Play as the cloud keeps it, passed on as it came. Where a field is optional the
 * cloud may also send null, so ask for a value rather than for `undefined`.
 */
import type {
  PlayCategory,
  PlayHealthFeature,
  ProductionAccessQuestion,
  StoreLanguage,
} from './store-choices.ts';
import type { StoreAccountChoice } from './submission.ts';

/** The store listing and answers that both stores are filled from. */
export interface ReleaseDraft {
  listing: ReleaseListing;
  content: ReleaseContent;
  /** ISO country codes. */
  markets: { test: string[]; production: string[] };
  /** E-mail addresses. */
  testers: string[];
  testTrack: 'closed' | 'internal';
  credential: StoreAccountChoice;
  /** What was found in the app when the draft was saved last. */
  features?: Partial<AppFeatures>;
}

export interface ReleaseListing {
  language: StoreLanguage;
  title: string;
  shortDescription: string;
  description: string;
  category?: PlayCategory;
  supportEmail: string;
  privacyUrl: string;
  /** References of uploaded images, or their addresses. */
  screenshots: string[];
  featureGraphic?: string;
  icon?: string;
  whatsNew?: string;
}

export type ContentAnswer = 'unknown' | 'yes' | 'no';

export interface ReleaseContent {
  ads: ContentAnswer;
  dataCollection: ContentAnswer;
  login: ContentAnswer;
  news: ContentAnswer;
  userInteraction: ContentAnswer;
  audience: 'unknown' | 'adults' | 'children' | 'mixed';
  dataDetails: string;
  healthFeatures?: PlayHealthFeature[];
  /** Answers that were guessed and not yet confirmed. */
  assumed: string[];
  reviewLogin?: ReviewLogin | null;
  reviewInstructions: string;
  reviewConfirmed?: boolean;
  /** For TestFlight. */
  betaDescription?: string;
  whatToTest?: string;
  /** Why the app needs a permission, as told to Google Play. */
  mediaDeclaration?: string;
  permissionDeclarations?: Record<string, string>;
}

/** The account with which the stores' reviewers sign in to the app. */
export interface ReviewLogin {
  username: string;
  password: string;
  /** Made by the cloud in the app's own backend. */
  auto?: boolean;
  verifiedAt?: string;
}

/** What an app does, as far as its code tells. */
export interface AppFeatures {
  auth: boolean;
  billing: boolean;
  ai: boolean;
  webview: boolean;
  database: boolean;
  analytics: boolean;
  share: boolean;
  adSdk: boolean;
  /** Tables that hold what people write to each other. */
  socialTables: string[];
}

/** An uploaded image: a draft keeps the reference, the window shows the address. */
export interface ReleaseAsset {
  ref: string;
  url: string;
}

/** Whether the saved listing has reached Google Play. */
export interface ListingPushState {
  pending: boolean;
  /** Another time means another push. */
  at?: string;
  ok: boolean;
  /** The draft has changed since. */
  stale: boolean;
  error?: string;
  /** Why it was not tried; `busy`: another submission of the app is under way. */
  skipped?: string;
  /** One for each image that didn't make it. */
  warnings?: string[];
}

/** A piece of work in the Play Console. */
export interface ReleaseTask {
  id: string;
  /** `pending` waits for the account's holder, `verified` was read back from Google Play. */
  status: 'pending' | 'confirmed' | 'running' | 'verified' | 'failed';
  error?: string;
  createdAt: string;
  /** The holder was told. */
  notified: boolean;
  startedAt?: string;
  /** The last two only for testers. */
  progress?: { step: 'open' | 'countries' | 'list' | 'verify' | 'select' };
}

export type ReleaseActionName = 'testers' | 'setup' | 'review' | 'declarations';

export interface PlayTrack {
  track: string;
  releases: { status: 'draft' | 'inProgress' | 'completed'; versionCodes: number[] }[];
}

/** People who test each other's apps. */
export interface TesterPool {
  joined: boolean;
  email?: string;
  members: number;
  others?: string[];
  /** Those who are among the app's testers already. */
  inList: string[];
}

export interface ReleaseWorkflow {
  /** Every save names the revision it builds on. */
  revision: number;
  draft: ReleaseDraft;
  assets: ReleaseAsset[];
  listingPush?: ListingPushState;
  marketSelectionSupported: boolean;
  /** The person holds the store account and so confirms the tasks. */
  canApprove: boolean;
  package: string;
  playAppMissing: boolean;
  /** Where testers join. */
  joinUrl?: string;
  consoleUrl?: string;
  hostedPrivacyUrl?: string;
  /** Fields of the draft that still stand in the way. */
  blockers: string[];
  setupChecklist: { missing: string[]; done: number; total: number };
  setup?: ReleaseTask;
  testers?: ReleaseTask;
  review?: ReleaseTask;
  prodAccess?: ReleaseTask;
  /** By declaration: `ok`, `already`, or a text behind `manual:` or `fail:`. */
  declarations?: { status: string; error?: string; done: Record<string, string> };
  setupApproved: boolean;
  testersApplied: boolean;
  testMarketsApplied: boolean;
  testReady: boolean;
  reviewApproved: boolean;
  productionReady: boolean;
  productionMarketsApplied: boolean;
  fullyReleased: boolean;
  play: {
    error?: string;
    code?: 'forbidden' | 'not_created';
    /** Google Play takes only so many changes a day. */
    editsToday?: number;
    editLimitSeen?: number;
    tracks: PlayTrack[];
  };
  /** What Google Play asks of this account before a full release. */
  requirements?: {
    closedTestRequired?: boolean;
    testers?: number;
    days?: number;
    optedInTesters?: number | null;
    /** `default` until the account's own rule was read. */
    source?: string;
    checkedAt?: string;
    productionAccess?: boolean | null;
  };
  closedTest?: {
    startedAt?: string;
    daysElapsed?: number;
    requiredDays?: number;
    requiredTesters?: number;
    storeDevices?: number | null;
  };
  testersReview?: { state: 'pending' | 'review' | 'live'; since?: string; liveAt?: string };
  testerPool: TesterPool;
  audit?: { productionState: string };
}

export interface ReleaseSaveResult {
  draft: ReleaseDraft;
  revision: number;
  listingPush?: ListingPushState;
}

/** The listing of a project was saved, by a screen or for the agent. */
export interface ListingSave {
  projectId: string;
  /** With the revision that it was saved over; missing when only the App Store's own fields were. */
  draft?: ReleaseSaveResult & { base: number };
}

/** The registration of an app in Google Play. */
export interface PlayCreationTask {
  taskId: string;
  appName: string;
  package: string;
  track: string;
  defaultLocale: StoreLanguage;
  /** Done on this computer, with the person's own account. */
  local: boolean;
  canConfirm: boolean;
  status: 'pending' | 'confirmed' | 'running' | 'done' | 'failed' | 'canceled';
  notificationSent: boolean;
  error?: string;
}

/** What the person agrees to before Google Play registers the app. */
export interface PlayCreationConsent {
  version: 'play-create-v1';
  targetTrack: string;
  appName: string;
  package: string;
  locale: StoreLanguage;
  appType: 'app';
  pricing: 'free';
  developerPolicy: true;
  exportCompliance: true;
}

/** An answer that holds `[[…]]` is still open. */
export type ProductionAccessAnswers = Partial<Record<ProductionAccessQuestion, string>>;

/** The request to release an app to everybody. */
export interface ProductionAccessState {
  /** `granted`, `eligible`, `in_review` and others. */
  productionState: string;
  where: 'local' | 'runner';
  canEdit: boolean;
  approver: 'self' | 'holder';
  task?: {
    status: ReleaseTask['status'];
    error?: string;
    /** A question of Google Play that the person has to answer there. */
    manualQuestion?: string;
  };
  draft?: {
    answers: ProductionAccessAnswers;
    generatedAt: string;
    /** How the closed test went. */
    facts: {
      daysElapsed?: number;
      testersListed: number;
      testersFromPool: number;
      optedIn?: number;
      devices?: number;
      buildsDuringTest: number;
      updatesDuringTest: number;
      feedback: string[];
    };
  };
}

/** The right to manage the app for the person in Google Play. */
export interface PlayGrantState {
  /** The account is the platform's, which sees to it. */
  hosted: boolean;
  task?: Pick<ReleaseTask, 'status' | 'error'>;
  /** Whom to invite in an account of one's own. */
  serviceAccountEmail?: string;
}
