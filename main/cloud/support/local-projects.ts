import type { ChatSettings, ProjectRecord } from '../../../shared/records/project.ts';

/** What the cloud's operations ask about the projects on this computer. */
export interface LocalProjects {
  find(projectId: string): Promise<ProjectRecord | undefined>;
  settings(projectId: string): Promise<ChatSettings>;
  /** The end of the project's chat. */
  recentMessages(projectId: string): Promise<string>;
}
