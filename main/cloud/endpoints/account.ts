import { platformName } from '../../../common/platform.ts';
import type { PersonalMemoryAnswer } from '../../../shared/bridge/areas/chat.ts';
import type {
  InspirationResult,
  ModelOption,
  UsageDetail,
  UsageSummary,
} from '../../../shared/bridge/areas/cloud.ts';
import type { EndpointMode } from '../../../shared/records/project.ts';
import { mayLack } from './answer-shape.ts';
import { at, type CloudRequest, patch, post, put } from './request.ts';

/** The signed-in person as the cloud knows them. */
export interface CloudUser {
  id: string;
  email?: string | null;
  nickname?: string | null;
  avatar_url?: string | null;
  /** They chose the picture themselves. */
  avatar_custom?: boolean;
}

export interface CloudModels {
  models: ModelOption[];
  defaultModel?: string;
  visionModels?: string[];
  quality?: object;
}

/** Where the language model and the web tools answer, each in its own protocol. */
export const modelServices = { model: '/api/llm/v1', tools: '/api/tools' };

/** Where the console begins. */
export const consoleHome = '/dashboard';

export const accountEndpoints = (request: CloudRequest) => ({
  me: () => request<CloudUser>('/api/me'),
  updateProfile: (fields: { nickname?: string; avatar?: string | null }) =>
    request<CloudUser>('/api/me', patch(fields)),
  /** `f` is the form of the memory that this client reads and writes. */
  fetchMemory: (version: string) =>
    request<PersonalMemoryAnswer>(
      at`/api/me/memory?v=${version}&p=${platformName}&f=0.1.4`,
      {},
      { markdown: '' },
    ),
  putMemory: (markdown: string) => request<PersonalMemoryAnswer>('/api/me/memory', put({ markdown })),
  /** An address that opens `next` signed in. */
  handoff: (next = consoleHome) => request<{ url: string }>('/api/auth/handoff', post({ next })),
  usage: () =>
    request<UsageSummary>('/api/usage', {}, { llm: { input: 0, output: 0, cached: 0 }, by_kind: {} }),
  usageDetail: (days: number) =>
    request<UsageDetail>(
      at`/api/usage/detail?days=${days}&tz=${new Date().getTimezoneOffset()}`,
      {},
      {
        ...{ today: '', total: {}, todayTok: {}, by_day: [{ date: '' }] },
        ...{ by_app: mayLack([{}]), counts: mayLack({}), recent: mayLack([{}]) },
      },
    ),
  models: () => request<CloudModels>('/api/llm/models'),
  inspire: (idea: string, mode: EndpointMode) =>
    request<InspirationResult>('/api/inspire', post({ idea, mode })),
});
