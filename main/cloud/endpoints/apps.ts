import type { AnalyticsSummary, AppBilling, DomainAnswer } from '../../../shared/bridge/areas/cloud.ts';
import type {
  RenamePlan,
  RenameRequest,
  RenameStepName,
  RenameStepResult,
} from '../../../shared/bridge/areas/release/rename.ts';
import type { CloudPublishSource } from '../../../shared/records/product-code.ts';
import type { EndpointMode, WebFormat } from '../../../shared/records/project.ts';
import type { CloudApp, CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import { CloudError } from '../../operations/errors.ts';
import { mayLack } from './answer-shape.ts';
import { at, type CloudRequest, patch, post, put, remove } from './request.ts';

export interface NewCloudApp {
  name: string;
  slug?: string;
  /** The cloud may choose another short name when this one is taken. */
  slug_auto?: true;
  mode: EndpointMode;
  targets: WebFormat[];
  local_project_id: string;
  framework?: string;
  root_directory?: string;
}

export interface AppDeploySettings {
  name?: string;
  framework?: string | null;
  root_directory?: string | null;
  publish_source?: CloudPublishSource | null;
}

export interface CloudValues {
  /** By the variable's name. */
  values: Record<string, string>;
}

export interface BillingProduct {
  productId?: string;
  title: string;
  benefits: string[];
  description?: string;
  plans: { id: string; period: string; priceIdr: number }[];
}

type CloudRename = Required<Omit<RenameRequest, 'projectId'>>;

export type RepoAction = { action: 'ensure' | 'token' } | { action: 'invite' | 'transfer'; username: string };

/** What the cloud answers to the actions on a repository it hosts; each fills its own fields. */
export interface RepoAnswer {
  url?: string;
  /** `owner/name`. */
  repo?: string;
  token?: string;
  expires_at?: string;
  invited?: boolean;
}

/** The cloud holds on to the app's name; any other failure may pass. */
export const isNameRefused = (error: unknown): boolean =>
  error instanceof CloudError && [400, 403, 409].includes(error.status);

export const appEndpoints = (request: CloudRequest) => ({
  listApps: () => request<{ apps: CloudApp[] }>('/api/apps', {}, { apps: [{ id: '' }] }),
  createApp: (fields: NewCloudApp) => request<{ app: CloudApp }>('/api/apps', post(fields)),
  getApp: (appId: string) =>
    request<CloudAppDetail>(
      at`/api/apps/${appId}`,
      {},
      { app: {}, deployments: mayLack([{}]), env: mayLack([{ key: '' }]) },
    ),
  deleteApp: (appId: string) => request(at`/api/apps/${appId}`, remove()),
  patchAppDeploy: (appId: string, fields: AppDeploySettings) =>
    request<{ app: CloudApp }>(at`/api/apps/${appId}`, patch(fields)),
  renameApp: (appId: string, name: string) =>
    request<{ app: CloudApp }>(at`/api/apps/${appId}`, patch({ name })),
  renamePlan: (appId: string, names: CloudRename) =>
    request<{ plan: RenamePlan }>(at`/api/apps/${appId}/rename`, post({ action: 'plan', ...names })),
  renameStep: (appId: string, action: RenameStepName, names: CloudRename) =>
    request<{ result: RenameStepResult }>(at`/api/apps/${appId}/rename`, post({ action, ...names })),
  /** The address of the published code's archive. */
  appSource: (appId: string) => request<{ url: string }>(at`/api/apps/${appId}/source`),
  analytics: (appId: string, days: number) =>
    request<AnalyticsSummary>(
      at`/api/apps/${appId}/analytics?days=${days}`,
      {},
      { platforms: mayLack([{}]), countries: mayLack([{}]) },
    ),

  repo: (appId: string, action: RepoAction) => request<RepoAnswer>(at`/api/apps/${appId}/repo`, post(action)),
  setGit: (appId: string, link: { repo: string | null; branch: string; auto_publish: boolean }) =>
    request(at`/api/apps/${appId}/git`, put(link)),

  getDomain: (appId: string) => request<DomainAnswer>(at`/api/apps/${appId}/domain`),
  setDomain: (appId: string, domain: string) =>
    request<DomainAnswer>(at`/api/apps/${appId}/domain`, put({ domain })),
  removeDomain: (appId: string) => request<DomainAnswer>(at`/api/apps/${appId}/domain`, remove()),

  setEnv: (appId: string, vars: Record<string, string>) => request(at`/api/apps/${appId}/env`, put({ vars })),
  deleteEnv: (appId: string, key: string) => request(at`/api/apps/${appId}/env`, remove({ key })),
  envValues: (appId: string) => request<CloudValues>(at`/api/apps/${appId}/env/values`, post()),

  createDb: (appId: string) => request<CloudValues>(at`/api/apps/${appId}/database`, post()),
  restoreDb: (appId: string) => request(at`/api/apps/${appId}/database/restore`, post()),
  dbCredentials: (appId: string) => request<CloudValues>(at`/api/apps/${appId}/database/credentials`, post()),

  getBilling: (appId: string) =>
    request<{ billing: AppBilling }>(at`/api/apps/${appId}/billing`, {}, { billing: {} }),
  enableBilling: (appId: string) =>
    request<{ status: 'enabled' | 'pending' }>(at`/api/apps/${appId}/billing`, post()),
  setBillingProduct: (appId: string, product: BillingProduct) =>
    request(at`/api/apps/${appId}/billing/product`, put(product)),
});
