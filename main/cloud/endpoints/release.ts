import type { TesterPoolAnswer } from '../../../shared/bridge/areas/release/play-store.ts';
import type {
  PlayGrantState,
  ProductionAccessAnswers,
  ProductionAccessState,
  ReleaseAsset,
  ReleaseSaveResult,
  ReleaseWorkflow,
  ReviewLogin,
} from '../../../shared/records/publishing/release-workflow.ts';
import type { StoreAccountChoice } from '../../../shared/records/publishing/submission.ts';
import { mayLack } from './answer-shape.ts';
import { at, type CloudRequest, patch, post, put } from './request.ts';

/** Work in the Play Console of the person's own account. Its other fields are for the store scripts. */
export interface ReleaseTask {
  id: string;
  kind: string;
}

export type ProductionAccessOrder =
  { action: 'draft' } | { action: 'save' | 'submit'; answers: ProductionAccessAnswers };

const workflow = (appId: string) => at`/api/apps/${appId}/release-workflow`;

const drawnDraft = mayLack({
  listing: {
    ...{ title: '', shortDescription: '', description: '' },
    ...{ supportEmail: '', privacyUrl: '', screenshots: [''] },
  },
  content: {
    ...{ ads: 'unknown', dataCollection: 'unknown', login: 'unknown', news: 'unknown' },
    ...{ userInteraction: 'unknown', audience: 'unknown' },
    ...{ dataDetails: '', reviewInstructions: '', assumed: [''] },
  },
  markets: { test: [''], production: [''] },
  testers: [''],
});

const drawnWorkflow = {
  workflow: {
    revision: 0,
    draft: drawnDraft,
    assets: mayLack([{}]),
    blockers: mayLack(['']),
    setupChecklist: mayLack({ missing: [''], done: 0, total: 0 }),
    play: mayLack({ tracks: [{ releases: [{ versionCodes: [0] }] }] }),
    testerPool: mayLack({ members: 0, inList: [''] }),
  },
};

/** The way of an app into Google Play. The answers go to the window as they come. */
export const releaseEndpoints = (request: CloudRequest) => ({
  releaseWorkflow: (appId: string, refresh = false, credential?: StoreAccountChoice) => {
    const query = new URLSearchParams({ refresh: refresh ? '1' : '0' });
    if (credential) query.set('credential', credential);
    return request<{ workflow: ReleaseWorkflow }>(`${workflow(appId)}?${query}`, {}, drawnWorkflow);
  },
  saveReleaseDraft: (appId: string, draft: object, revision: number, draftOnly = false) =>
    request<ReleaseSaveResult>(workflow(appId), put({ draft, revision, ...(draftOnly && { draftOnly }) }), {
      ...{ revision: 0, draft: drawnDraft },
    }),
  releaseAction: (
    appId: string,
    action: string,
    revision: number,
    credential?: StoreAccountChoice,
    retry = false,
  ) =>
    request<{ status: string; notified: boolean }>(
      workflow(appId),
      post({ action, revision, credential, retry, confirm: true }),
    ),
  releaseScreenshot: (appId: string, screenshot: string) =>
    request<{ asset: ReleaseAsset }>(workflow(appId), patch({ screenshot })),
  releaseReviewLogin: (appId: string) =>
    request<{ reviewLogin: ReviewLogin }>(workflow(appId), patch({ reviewLogin: true })),
  releasePrivacyText: (appId: string, language: string, text: string) =>
    request<{ privacyUrl: string }>(workflow(appId), patch({ privacyPolicy: { language, text } })),
  /** The cloud writes the policy itself, from what the app does. */
  releasePrivacyPublish: (
    appId: string,
    language: string,
    supportEmail: string,
    appName: string,
    features: Record<string, unknown>,
  ) => {
    const known = Object.entries(features).filter(([, value]) => typeof value === 'boolean');
    const privacyPolicy = { language, supportEmail, appName, features: Object.fromEntries(known) };
    return request<{ privacyUrl: string }>(workflow(appId), patch({ privacyPolicy }));
  },

  prodAccess: (appId: string, order?: ProductionAccessOrder) =>
    request<{ prodAccess: ProductionAccessState }>(at`/api/apps/${appId}/prod-access`, order && post(order), {
      prodAccess: {},
    }),
  playGrant: (appId: string, order?: { retry: boolean }) =>
    request<{ grant: PlayGrantState }>(at`/api/apps/${appId}/play-grant`, order && post(order), {
      grant: {},
    }),

  testerPool: (asked: { action: string; appId?: string }) =>
    request<TesterPoolAnswer>('/api/tester-pool', asked.action === 'state' ? undefined : post(asked)),
  ownReleaseActions: () => request<{ tasks: ReleaseTask[] }>('/api/store/own-actions'),
  reportOwnReleaseAction: (id: string, report: object) =>
    request(at`/api/store/own-actions/${id}`, post(report)),
});
