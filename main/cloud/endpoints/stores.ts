import type { ReviewAttachment } from '../../../shared/bridge/areas/release/app-store.ts';
import type { AppStoreExtras, AppStoreState } from '../../../shared/records/publishing/app-store-release.ts';
import type { CloudApp } from '../../../shared/records/publishing/cloud-app.ts';
import type { PlayCreationTask } from '../../../shared/records/publishing/release-workflow.ts';
import type {
  StoreAccessEntry,
  StoreCredential,
  StoreName,
} from '../../../shared/records/publishing/store-account.ts';
import type { StoreAccountChoice } from '../../../shared/records/publishing/submission.ts';
import { mayLack } from './answer-shape.ts';
import { at, type CloudRequest, patch, post, put, remove } from './request.ts';

/** Where one slice of a file goes at Apple. */
export interface UploadOperation {
  url: string;
  method: string;
  requestHeaders: { name: string; value: string }[];
  offset: number;
  length: number;
}

/** A key with which a backend sends push notifications to iPhones. */
export interface PushKeyMaterial {
  keyId: string;
  teamId: string;
  /** The private key, as PEM. */
  p8: string;
}

export interface PushKeyAnswer {
  status: 'ready' | 'pending' | 'manual' | 'failed';
  key?: PushKeyMaterial;
  error?: string;
  teamId?: string;
}

/** What the cloud needs to find a backend at the hosts it knows, and to write a push key there. */
export interface BackendKeyOrder {
  /** `owner/name`. */
  repo: string | null;
  /** What the names of its variables begin with. */
  prefix: string | null;
  p8Name: string;
  keyId: string;
  teamId: string;
  vars: Record<string, string>;
  force?: boolean;
}

export interface BackendKeyAnswer {
  status: 'done' | 'own' | 'pending' | 'failed';
  service?: string;
  error?: string;
}

export interface CapabilityCheck {
  /** `manual`: only the person's own account can turn them on. */
  status: string;
  missing?: { type: string; label: string }[];
  bundleRowId?: string;
  teamId?: string;
}

type Credentials = { credentials: StoreCredential[] };

/** Answers without a type of their own go to the window as they come. */
export const storeEndpoints = (request: CloudRequest) => ({
  storeCredentials: () => request<Credentials>('/api/store/credentials', {}, { credentials: [{}] }),
  /** With a platform, access to its shared account is asked for. */
  storeAccess: (platform?: StoreName) =>
    request<{ access: StoreAccessEntry[] }>('/api/store/access', platform ? post({ platform }) : undefined, {
      access: [{}],
    }),
  setStoreCredential: (platform: StoreName, data: object) =>
    request<Credentials>('/api/store/credentials', put({ platform, data })),
  patchStoreCredential: (
    platform: StoreName,
    fields: { shared?: boolean; linkConfirm?: boolean; preferShared?: boolean },
  ) => request<Credentials>('/api/store/credentials', patch({ platform, ...fields })),
  deleteStoreCredential: (platform: StoreName) =>
    request<Credentials>('/api/store/credentials', remove({ platform })),

  setAscAppId: (appId: string, ascAppId: string | null) =>
    request<{ app: CloudApp }>(at`/api/apps/${appId}/store`, patch({ asc_app_id: ascAppId })),
  setAndroidPackage: (appId: string, androidPackage: string) =>
    request<{ app: CloudApp }>(at`/api/apps/${appId}/store`, patch({ android_package: androidPackage })),
  ascSetup: (appId: string) =>
    request<{ task?: { status: string; error?: string } | null }>(at`/api/apps/${appId}/appstore/asc-setup`),

  appStoreState: (appId: string) =>
    request<{ appstore: AppStoreState }>(
      at`/api/apps/${appId}/appstore`,
      {},
      {
        appstore: {
          stage: 'draft',
          ...{ blockers: mayLack(['']), builds: mayLack([{}]), assets: mayLack([{}]) },
          ...{ extras: mayLack({}), privacy: mayLack({ items: [{ purposes: [''] }] }) },
        },
      },
    ),
  appStoreSave: (appId: string, extras: object) =>
    request<{ extras: AppStoreExtras }>(at`/api/apps/${appId}/appstore`, put({ extras })),
  appStoreAction: (appId: string, action: object) => request(at`/api/apps/${appId}/appstore`, post(action)),
  reviewAttachments: (appId: string) =>
    request<{ attachments: ReviewAttachment[] }>(
      at`/api/apps/${appId}/appstore/review-attachments`,
      {},
      { attachments: [{}] },
    ),
  reserveReviewAttachment: (appId: string, fileName: string, fileSize: number) =>
    request<{ id: string; uploadOperations: UploadOperation[] }>(
      at`/api/apps/${appId}/appstore/review-attachments`,
      post({ action: 'reserve', fileName, fileSize }),
    ),
  commitReviewAttachment: (appId: string, id: string, md5: string) =>
    request(at`/api/apps/${appId}/appstore/review-attachments`, post({ action: 'commit', id, md5 })),

  /** With a key, the cloud keeps it; without one it looks for its own. */
  pushKey: (appId: string, key?: { key_id: string; p8: string }) =>
    request<PushKeyAnswer>(at`/api/apps/${appId}/push-key`, post(key)),
  writeBackendKey: (appId: string, order: BackendKeyOrder) =>
    request<BackendKeyAnswer>(at`/api/apps/${appId}/backend-env`, post(order)),
  checkCapabilities: (appId: string, bundleId: string, caps: string[]) =>
    request<CapabilityCheck>(at`/api/apps/${appId}/ios-caps`, post({ bundle_id: bundleId, caps })),

  requestPlayCreation: (appId: string, credential: StoreAccountChoice) =>
    request<{ existed: boolean; notified: boolean }>(
      at`/api/apps/${appId}/play-creation`,
      put({ credential }),
    ),
  playCreation: (appId: string) =>
    request<{ creation?: PlayCreationTask | null }>(at`/api/apps/${appId}/play-creation`),
  confirmPlayCreation: (appId: string, consent: object) =>
    request<{ creation: PlayCreationTask }>(at`/api/apps/${appId}/play-creation`, post(consent)),
  finishOwnPlayCreation: (appId: string, outcome: object) =>
    request<{ creation: PlayCreationTask }>(at`/api/apps/${appId}/play-creation`, patch(outcome)),
  /** Not to be trusted before its signature is checked. */
  storePack: () => request<{ v: number; code: string; sig: string }>('/api/desktop/store-pack'),
});
