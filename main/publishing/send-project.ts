import type { ProjectRecord } from '../../shared/records/project.ts';
import { type UploadResult, uploadProject } from '../archive/upload-project.ts';
import { type SendingParts, syncEnvToCloud } from './website/sync-env.ts';
import type { TellProgress } from './work-in-flight.ts';

/** Brings a project to where it gets built: what its code needs to run, and then the code. Only builds name an app root. */
export async function sendProject(
  parts: SendingParts,
  project: ProjectRecord,
  appId: string,
  tell: TellProgress,
  appRoot?: string,
): Promise<UploadResult> {
  tell({ phase: 'packing' });
  const envSynced = await syncEnvToCloud(parts, project, appId);
  if (envSynced > 0) tell({ phase: 'packing', envSynced });
  return uploadProject(parts, project, appId, (sent) => tell({ phase: 'uploading', ...sent }), appRoot);
}
