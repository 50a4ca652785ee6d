import type { RemoteActivity } from '../../../shared/bridge/areas/activity.ts';
import type { appStore, TestersAdded } from '../../../shared/bridge/areas/release/app-store.ts';
import type { AnswerOf } from '../../../shared/bridge/contract.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type {
  CloudBuild,
  CloudDeployment,
  CloudSubmission,
  SubmitTrack,
} from '../../../shared/records/publishing/cloud-app.ts';
import type { StoreAccountChoice } from '../../../shared/records/publishing/submission.ts';
import { ifTold, mayLack } from './answer-shape.ts';
import { at, type CloudRequest, patch, post, remove } from './request.ts';

/** A place for one archive. */
export interface UploadSlot {
  id: string;
  url: string;
  /** The largest archive it takes. */
  max_bytes: number;
  /** Seconds. */
  expires_in: number;
}

export interface BuildOrder {
  upload_id: string;
  meta: {
    git_sha?: string | null;
    platform: StorePlatform;
    profile: CloudBuild['profile'];
    api_url?: string;
    auto_submit?: 'testflight';
    /** For an update: what it changes. */
    message?: string;
  };
}

/** What older clouds answer in place of a timeline. */
export interface ActivityRow {
  id: string;
  created_at: string;
  title: string;
  summary: string;
  ok: boolean;
  error?: string;
}

/** Builds as every list of them tells. */
export const toldBuilds = { builds: [{ created_at: '', version_code: ifTold(0) }] };

type Testers = AnswerOf<typeof appStore.tfTesters>;

export const publishingEndpoints = (request: CloudRequest) => ({
  createUpload: (appId: string) => request<{ upload: UploadSlot }>(at`/api/apps/${appId}/uploads`, post()),
  publish: (appId: string, order: { upload_id: string; meta: { git_sha: string | null } }) =>
    request<{ deployment: CloudDeployment }>(at`/api/apps/${appId}/publish`, post(order)),
  deployment: (appId: string, id: string) =>
    request<{ deployment: CloudDeployment }>(at`/api/apps/${appId}/deployments/${id}`),

  update: (appId: string, order: BuildOrder) =>
    request<{ build: CloudBuild }>(at`/api/apps/${appId}/updates`, post(order)),
  build: (appId: string, order: BuildOrder) =>
    request<{ build: CloudBuild }>(at`/api/apps/${appId}/builds`, post(order)),
  listBuilds: (appId: string) =>
    request<{ builds: CloudBuild[] }>(at`/api/apps/${appId}/builds`, {}, toldBuilds),
  getBuild: (appId: string, buildId: string) =>
    request<{ build: CloudBuild }>(at`/api/apps/${appId}/builds/${buildId}`),
  /** A finished build goes; a running one is cancelled and stays. */
  removeBuild: (appId: string, buildId: string) =>
    request<{ deleted: true } | { deleted: false; build: CloudBuild }>(
      at`/api/apps/${appId}/builds/${buildId}`,
      remove(),
    ),
  /** The cloud leaves this build to its maker. */
  keepFromSubmitting: (appId: string, buildId: string) =>
    request(at`/api/apps/${appId}/builds/${buildId}`, patch({ auto_submit: null })),

  submit: (appId: string, buildId: string, track: SubmitTrack, credential: StoreAccountChoice = 'own') =>
    request<{ submission: CloudSubmission }>(
      at`/api/apps/${appId}/submissions`,
      post({ build_id: buildId, track, credential }),
    ),
  getSubmission: (appId: string, id: string) =>
    request<{ submission: CloudSubmission }>(at`/api/apps/${appId}/submissions/${id}`),
  listSubmissions: (appId: string) =>
    request<{ submissions: CloudSubmission[] }>(
      at`/api/apps/${appId}/submissions`,
      {},
      { submissions: [{ created_at: '' }] },
    ),

  testers: (appId: string) =>
    request<Testers>(at`/api/apps/${appId}/testflight-testers`, {}, { testers: [{ email: '' }] }),
  /** Takes the addresses as they were typed. */
  addTesters: (appId: string, emails: string) =>
    request<TestersAdded>(at`/api/apps/${appId}/testflight-testers`, post({ emails }), {
      ...{ testers: [{ email: '' }], added: mayLack(['']), invited: mayLack(['']) },
      ...{ skipped: mayLack(['']), bad: mayLack(['']), mailed: mayLack(0) },
    }),
  notifyTesters: (appId: string) =>
    request<{ mailed: number }>(at`/api/apps/${appId}/testflight-testers`, post({ notify: true })),
  removeTester: (appId: string, email: string) =>
    request<Testers>(at`/api/apps/${appId}/testflight-testers?email=${email}`, remove()),

  /** What happened to the app outside this computer. */
  activity: (appId: string) =>
    request<{ timeline?: RemoteActivity[]; activity?: ActivityRow[] }>(at`/api/apps/${appId}/activity`),
});
