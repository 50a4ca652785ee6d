import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectManager } from '../../projects/manager.ts';
import { resolvePublishTarget } from '../publish-target.ts';
import { type SendingParts, sendProject } from '../send-project.ts';
import { nameFor, refuseNewName, type StoreNameParts } from '../state/store-names.ts';
import type { TellProgress } from '../work-in-flight.ts';

export interface AppSendingParts extends SendingParts, StoreNameParts {
  projects: Pick<ProjectManager, 'get'>;
  cloud: SendingParts['cloud'] & StoreNameParts['cloud'];
}

export interface SentApp {
  uploadId: string;
  name?: string;
}

/** Sends an app's code for a store's package, and tells what the app calls itself in there. */
export async function sendApp(
  parts: AppSendingParts,
  projectId: string,
  platform: StorePlatform,
  appId: string,
  tell: TellProgress,
): Promise<SentApp> {
  const target = await resolvePublishTarget(parts.projects, projectId);
  await refuseNewName(parts, target, platform);
  const { project, source } = target;
  const { uploadId } = await sendProject(parts, project, appId, tell, source.appRoot);
  return { uploadId, name: nameFor(platform, source) };
}
