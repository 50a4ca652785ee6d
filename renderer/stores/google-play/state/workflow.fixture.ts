import type { ReleaseWorkflow } from '../../../../shared/records/publishing/release-workflow.ts';

/** An app that Google Play knows, with nothing done yet. */
export const freshWorkflow = (more: Partial<ReleaseWorkflow> = {}): ReleaseWorkflow => ({
  revision: 1,
  draft: {
    listing: {
      language: 'en-US',
      title: 'Fernwood',
      shortDescription: '',
      description: '',
      supportEmail: '',
      privacyUrl: '',
      screenshots: [],
    },
    content: {
      ...{
        ads: 'no',
        dataCollection: 'no',
        login: 'yes',
        news: 'no',
        userInteraction: 'no',
        audience: 'adults',
      },
      ...{
        dataDetails: '',
        assumed: [],
        reviewInstructions: '',
        reviewLogin: { username: 'ida', password: 'moss-17' },
      },
    },
    markets: { test: ['SG'], production: ['SG'] },
    testers: ['ida@example.com'],
    testTrack: 'closed',
    credential: 'shared',
  },
  assets: [],
  listingPush: { pending: false, ok: true, stale: false },
  ...{ marketSelectionSupported: true, canApprove: false, package: 'garden.fernwood', playAppMissing: false },
  blockers: ['description'],
  setupChecklist: { missing: [], done: 0, total: 0 },
  ...{ setupApproved: false, testersApplied: false, testMarketsApplied: false, testReady: false },
  ...{ reviewApproved: false, productionReady: false, productionMarketsApplied: false, fullyReleased: false },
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
