import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { AppStoreState } from '../../../shared/records/publishing/app-store-release.ts';
import type { CloudBuild, CloudSubmission } from '../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport, StoreBoardRow } from '../../../shared/records/publishing/publish-board.ts';
import type { ReleaseWorkflow } from '../../../shared/records/publishing/release-workflow.ts';

export const minutesAgo = (minutes: number): string => new Date(Date.now() - minutes * 60_000).toISOString();

export const sampleBuild = (platform: StorePlatform, more?: Partial<CloudBuild>): CloudBuild => ({
  id: 'build',
  platform,
  kind: 'build',
  profile: 'production',
  status: 'ready',
  version_name: '1.4.0',
  version_code: 31,
  created_at: minutesAgo(40),
  updated_at: minutesAgo(20),
  ...more,
});

/** An app for both systems; the other one was never built. */
export function sampleBoard(
  os: StorePlatform,
  row: Partial<StoreBoardRow>,
  more?: Partial<BoardReport>,
): BoardReport {
  const rowOf = (target: StorePlatform): StoreBoardRow => ({
    target,
    status: 'none',
    live: null,
    version: '1.4.1',
    codeAhead: 0,
    ...(target === os && row),
  });
  return {
    source: {
      kind: 'publish',
      origin: 'folder',
      folder: '',
      tova: true,
      stack: 'expo',
      appRoot: '.',
      targets: ['ios', 'android'],
      identifiers: {},
    },
    rows: [rowOf('ios'), rowOf('android')],
    builds: row.build ? [row.build] : [],
    repoUnreachable: false,
    newCommits: 0,
    sharedCommits: 0,
    sharedPaths: [],
    head: null,
    latest: null,
    unpushedFixes: [],
    pushedFixes: [],
    check: null,
    tfAutoUpload: false,
    tfCloudUpload: false,
    ...more,
  };
}

export const sampleSubmission = (more: Partial<CloudSubmission>): CloudSubmission => ({
  id: 'submission',
  build_id: 'build',
  platform: 'android',
  track: 'production',
  status: 'done',
  created_at: minutesAgo(10),
  ...more,
});

const noAnswers = {
  ads: 'no',
  dataCollection: 'no',
  login: 'no',
  news: 'no',
  userInteraction: 'no',
} as const;

/** An app that Google Play knows, with nothing filled in. */
export const sampleWorkflow = (more?: Partial<ReleaseWorkflow>): ReleaseWorkflow => ({
  revision: 1,
  draft: {
    listing: {
      language: 'en-US',
      title: '',
      shortDescription: '',
      description: '',
      supportEmail: '',
      privacyUrl: '',
      screenshots: [],
    },
    content: { ...noAnswers, audience: 'adults', dataDetails: '', assumed: [], reviewInstructions: '' },
    markets: { test: [], production: [] },
    testers: [],
    testTrack: 'closed',
    credential: 'shared',
  },
  assets: [],
  listingPush: { pending: false, ok: true, stale: false },
  marketSelectionSupported: true,
  canApprove: false,
  package: 'garden.fernwood',
  playAppMissing: false,
  blockers: [],
  setupChecklist: { missing: [], done: 0, total: 0 },
  setupApproved: false,
  testersApplied: false,
  testMarketsApplied: false,
  testReady: false,
  reviewApproved: false,
  productionReady: false,
  productionMarketsApplied: false,
  fullyReleased: false,
  play: { tracks: [] },
  requirements: {
    closedTestRequired: true,
    testers: 12,
    days: 14,
    optedInTesters: null,
    source: 'default',
    productionAccess: null,
  },
  closedTest: { daysElapsed: 0, requiredDays: 14, requiredTesters: 12, storeDevices: null },
  testerPool: { joined: false, members: 0, inList: [] },
  ...more,
});

export const sampleAppStore = (more: Partial<AppStoreState>): AppStoreState => ({
  stage: 'draft',
  language: 'en-US',
  blockers: [],
  builds: [],
  buildPicked: false,
  canWithdraw: false,
  withdrawing: false,
  sharedAccount: false,
  isOwner: true,
  extras: {},
  assets: [],
  privacy: { items: [], collects: false, custom: false, hash: '' },
  privacyDone: false,
  ...more,
});
