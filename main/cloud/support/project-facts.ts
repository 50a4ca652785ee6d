import type { ChatSettings, ProjectRecord } from '../../../shared/records/project.ts';
import { AppError, projectNotFoundError } from '../../operations/errors.ts';

/** What the cloud's operations ask about the projects on this computer. */
export interface ProjectFacts {
  find(projectId: string): Promise<ProjectRecord | undefined>;
  settings(projectId: string): Promise<ChatSettings>;
  /** The end of the project's chat. */
  recentMessages(projectId: string): Promise<string>;
}

/** The project's app in the cloud, or null when it has none yet. */
export async function cloudAppIdOf(
  projects: Pick<ProjectFacts, 'find' | 'settings'>,
  projectId: string,
): Promise<string | null> {
  if (!(await projects.find(projectId))) throw projectNotFoundError();
  return (await projects.settings(projectId)).cloudAppId || null;
}

export async function boundCloudAppIdOf(
  projects: Pick<ProjectFacts, 'find' | 'settings'>,
  projectId: string,
): Promise<string> {
  const appId = await cloudAppIdOf(projects, projectId);
  if (!appId) throw new AppError('cloud.notBound');
  return appId;
}
