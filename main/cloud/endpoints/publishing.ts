import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type {
  CloudBuild,
  CloudDeployment,
  CloudSubmission,
  SubmitTrack,
} from '../../../shared/records/publishing/cloud-app.ts';
import type { StoreAccountChoice } from '../../../shared/records/publishing/submission.ts';
import { at, type CloudRequest, post, remove } from './request.ts';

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
    request<{ builds: CloudBuild[] }>(at`/api/apps/${appId}/builds`, {}, { builds: [{ created_at: '' }] }),
  getBuild: (appId: string, buildId: string) =>
    request<{ build: CloudBuild }>(at`/api/apps/${appId}/builds/${buildId}`),
  /** A finished build goes; a running one is cancelled and stays. */
  removeBuild: (appId: string, buildId: string) =>
    request<{ deleted: true } | { deleted: false; build: CloudBuild }>(
      at`/api/apps/${appId}/builds/${buildId}`,
      remove(),
    ),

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
});
