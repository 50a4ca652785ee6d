import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { AuthSession } from '../../account/session.ts';
import type { CloudClient } from '../../cloud/client.ts';
import type { Git } from '../../git/git.ts';
import type { ProjectManager } from '../../projects/manager.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';
import type { GitTokens } from '../token-store.ts';

export interface LinkParts {
  projects: Pick<ProjectManager, 'get' | 'setGit'>;
  settings: Pick<ProjectSettings, 'read'>;
  git: Git;
  creds: GitTokens;
  cloud: Pick<CloudClient, 'repo' | 'setGit' | 'getApp'>;
  auth: Pick<AuthSession, 'cloudUrl' | 'isLoggedIn' | 'state'>;
  hub: {
    isBusy(projectId: string): boolean;
    systemNote(project: ProjectRecord, text: string): Promise<void>;
    noteForAgent(dir: string, note: string): Promise<void>;
  };
  now?(): number;
}

/** The id of the project's app in the cloud, which is made when there is none. */
export type EnsureApp = () => Promise<string>;
