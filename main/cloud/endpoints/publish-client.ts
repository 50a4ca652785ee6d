import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type {
  CloudBuild,
  CloudSubmission,
  SubmitTrack,
} from '../../../shared/records/publishing/cloud-app.ts';
import type { KeystoreSummary } from '../../../shared/records/publishing/publishing.ts';
import type { ReleaseWorkflow } from '../../../shared/records/publishing/release-workflow.ts';
import { lacksReviewLogin } from '../../../shared/release/review-login.ts';
import { CloudError } from '../../operations/errors.ts';
import type { CloudClient } from '../client.ts';
import { ifTold } from './answer-shape.ts';
import { toldBuilds } from './publishing.ts';
import { at, post, put } from './request.ts';

/** How the cloud is to build a product that was brought in. */
export interface BuildMeta {
  stack: 'webview' | 'expo' | 'react-native' | 'flutter' | 'gradle' | 'capacitor';
  platform: StorePlatform;
  profile: 'production';
  project_dir?: string;
  version_name?: string;
  min_version_code?: number;
  android_package?: string;
  git_sha?: string;
  auto_submit?: 'testflight';
}

export type StartBuildResult =
  { ok: true; build: CloudBuild } | { ok: false; code: 'android_keystore_missing'; message: string };

/** The versions that the stores show. */
export type StoreVersions = Partial<Record<StorePlatform, string | null>>;

/** The highest version code that Google Play has seen, or why that can't be told. */
export interface PlayRecord {
  package: string;
  version_code?: number | null;
  reason?: 'no_app' | 'no_credential' | 'error' | null;
}

export interface KeystoreUploadBody {
  keystore_b64: string;
  store_password: string;
  key_alias?: string;
  key_password?: string;
  replace?: true;
}

export interface SubmissionOrder {
  build_id: string;
  track: SubmitTrack;
  android_package?: string;
}

type KeystoreAnswer = { keystore: KeystoreSummary };

/** The cloud's side of the publish board. */
export class PublishClient {
  readonly cloud: Pick<CloudClient, 'request' | 'listSubmissions'>;

  constructor(cloud: PublishClient['cloud']) {
    this.cloud = cloud;
  }

  /** Whether Apple's reviewers would have all they need; null when that can't be told. */
  async reviewConfirmed(appId: string): Promise<boolean | null> {
    try {
      const path = at`/api/apps/${appId}/release-workflow`;
      const { workflow } = await this.cloud.request<{ workflow: ReleaseWorkflow }>(path);
      const content = workflow.draft?.content ?? {};
      return Boolean(content.reviewConfirmed) && !lacksReviewLogin(content);
    } catch {
      return null;
    }
  }

  async storeVersions(appId: string): Promise<StoreVersions> {
    const path = at`/api/apps/${appId}/store-versions`;
    return (await this.cloud.request<{ versions: StoreVersions }>(path)).versions;
  }

  /** null when that can't be told. */
  hasSubmission(appId: string, buildId: string): Promise<boolean | null> {
    return this.cloud
      .listSubmissions(appId)
      .then(({ submissions }) => submissions.some((submission) => submission.build_id === buildId))
      .catch(() => null);
  }

  /** The same builds as the cloud client lists, at the address of the publish board. */
  async listBuilds(appId: string): Promise<CloudBuild[]> {
    const path = at`/api/apps/${appId}/publish-builds`;
    return (await this.cloud.request<{ builds: CloudBuild[] }>(path, {}, toldBuilds)).builds;
  }

  /** Builds what was uploaded. */
  async startBuild(appId: string, uploadId: string, meta: BuildMeta): Promise<StartBuildResult> {
    try {
      const path = at`/api/apps/${appId}/publish-builds`;
      const order = post({ upload_id: uploadId, meta });
      return { ok: true, build: (await this.cloud.request<{ build: CloudBuild }>(path, order)).build };
    } catch (error) {
      if (!(error instanceof CloudError) || error.code !== 'android_keystore_missing') throw error;
      return { ok: false, code: error.code, message: error.message };
    }
  }

  playVersion(appId: string, androidPackage?: string): Promise<PlayRecord> {
    const query = androidPackage ? at`?package=${androidPackage}` : '';
    return this.cloud.request(at`/api/apps/${appId}/play-version` + query, {}, { version_code: ifTold(0) });
  }

  async keystore(appId: string): Promise<KeystoreSummary> {
    return (await this.cloud.request<KeystoreAnswer>(at`/api/apps/${appId}/android-keystore`)).keystore;
  }

  async uploadKeystore(appId: string, body: KeystoreUploadBody): Promise<KeystoreSummary> {
    const path = at`/api/apps/${appId}/android-keystore`;
    return (await this.cloud.request<KeystoreAnswer>(path, put(body))).keystore;
  }

  async generateKeystore(appId: string, replace: boolean): Promise<KeystoreSummary> {
    const path = at`/api/apps/${appId}/android-keystore/generate`;
    return (await this.cloud.request<KeystoreAnswer>(path, post({ replace }))).keystore;
  }

  async submit(appId: string, order: SubmissionOrder): Promise<CloudSubmission> {
    const path = at`/api/apps/${appId}/publish-submissions`;
    return (await this.cloud.request<{ submission: CloudSubmission }>(path, post(order))).submission;
  }
}
