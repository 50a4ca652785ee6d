import type { ProjectRecord } from '../../shared/records/project.ts';
import type { AuthSession } from '../account/session.ts';
import type { ChatHub } from '../agent/chat/hub.ts';
import type { CloudClient } from '../cloud/client.ts';
import type { Git } from '../git/git.ts';
import type { Previews } from '../preview/previews.ts';
import type { ProjectManager } from '../projects/manager.ts';
import type { ProjectSettings } from '../projects/records/settings.ts';
import type { ProjectToolchain } from '../projects/running/programs.ts';

export interface SyncParts {
  userData: string;
  /** Whose rules for the names of files count, if not this computer's. */
  platform?: NodeJS.Platform;
  cloud: CloudClient;
  session: Pick<AuthSession, 'state' | 'isLoggedIn'>;
  projects: ProjectManager;
  settings: ProjectSettings;
  git: Git;
  toolchain: Pick<ProjectToolchain, 'prepare'>;
  hub: Pick<ChatHub, 'conversations' | 'turns' | 'hasWorkedOn' | 'emit'> & {
    sessions: Pick<ChatHub['sessions'], 'forget'>;
  };
  previews: Pick<Previews, 'stop'>;
  /** The project stands to the cloud in another way now. */
  notify(projectId: string): void;
  /** Its files have come from the cloud. */
  onArrived(project: ProjectRecord): Promise<void>;
}
