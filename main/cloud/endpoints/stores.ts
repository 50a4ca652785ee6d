import type { CloudApp } from '../../../shared/records/cloud-app.ts';
import type { CredentialChoice } from './publishing.ts';
import { at, type CloudRequest, patch, post, put, remove } from './request.ts';

export type StoreAccount = 'google' | 'apple';

/** Answers without a type of their own go to the window as they come. */
export const storeEndpoints = (request: CloudRequest) => ({
  storeCredentials: () => request('/api/store/credentials'),
  /** With a platform, access to its shared account is asked for. */
  storeAccess: (platform?: StoreAccount) =>
    request('/api/store/access', platform ? post({ platform }) : undefined),
  setStoreCredential: (platform: StoreAccount, data: Record<string, unknown>) =>
    request('/api/store/credentials', put({ platform, data })),
  patchStoreCredential: (
    platform: StoreAccount,
    fields: { shared?: boolean; linkConfirm?: boolean; preferShared?: boolean },
  ) => request('/api/store/credentials', patch({ platform, ...fields })),
  deleteStoreCredential: (platform: StoreAccount) => request('/api/store/credentials', remove({ platform })),

  setAscAppId: (appId: string, ascAppId: string | null) =>
    request<{ app: CloudApp }>(at`/api/apps/${appId}/store`, patch({ asc_app_id: ascAppId })),
  setAndroidPackage: (appId: string, androidPackage: string) =>
    request<{ app: CloudApp }>(at`/api/apps/${appId}/store`, patch({ android_package: androidPackage })),
  ascSetup: (appId: string) =>
    request<{ task?: { status: string; error?: string } | null }>(at`/api/apps/${appId}/appstore/asc-setup`),

  appStoreState: (appId: string) => request(at`/api/apps/${appId}/appstore`),
  appStoreSave: (appId: string, extras: object) => request(at`/api/apps/${appId}/appstore`, put({ extras })),
  appStoreAction: (appId: string, action: object) => request(at`/api/apps/${appId}/appstore`, post(action)),

  requestPlayCreation: (appId: string, credential: CredentialChoice) =>
    request(at`/api/apps/${appId}/play-creation`, put({ credential })),
  playCreation: (appId: string) => request(at`/api/apps/${appId}/play-creation`),
  confirmPlayCreation: (appId: string, consent: object) =>
    request(at`/api/apps/${appId}/play-creation`, post(consent)),
  finishOwnPlayCreation: (appId: string, outcome: object) =>
    request(at`/api/apps/${appId}/play-creation`, patch(outcome)),
});
