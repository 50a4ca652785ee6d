import type { JsonObject } from '../../../shared/as-object.ts';
import { at, type CloudRequest, post } from './request.ts';

export interface RemoteBuildTask {
  id: string;
  app_id: string;
  platform: string;
}

export interface LocalTask {
  id: string;
  app_id: string;
  kind: string;
  payload?: JsonObject | null;
}

/** Work that was asked for elsewhere. The cloud gives each task out once. */
export interface CloudTaskBatch {
  /** False when the queue is switched off for this person. */
  enabled?: boolean;
  tasks: RemoteBuildTask[];
  localTasks?: LocalTask[] | null;
}

/** `fallback`: the product is not on this computer. */
export type RemoteBuildResult = { build_id: string } | { error: string } | { fallback: string };
export type LocalTaskResult = { result: object } | { error: string };

export const taskEndpoints = (request: CloudRequest) => ({
  claimTasks: () => request<CloudTaskBatch>('/api/desktop/mcp-builds?local=1'),
  reportRemoteBuild: (id: string, result: RemoteBuildResult) =>
    request(at`/api/desktop/mcp-builds/${id}`, post(result)),
  reportLocalTask: (id: string, result: LocalTaskResult) =>
    request(at`/api/desktop/local-tasks/${id}`, post(result)),
});
