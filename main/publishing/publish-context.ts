import type { ProjectRecord } from '../../shared/records/project.ts';
import type { CloudDeployment } from '../../shared/records/publishing/cloud-app.ts';
import type { ListingSave } from '../../shared/records/publishing/release-workflow.ts';
import type { CloudApps } from '../cloud/apps/ensure-cloud-app.ts';
import type { CloudClient } from '../cloud/client.ts';
import type { Model } from '../models/model.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import type { ProjectManager } from '../projects/manager.ts';

/** What start-up gives to the operations of publishing. Each picks what it needs. */
export interface PublishContext extends CloudApps {
  handle: RegisterHandler;
  projects: ProjectManager;
  cloud: CloudClient;
  userEmail(): string | null;
  draftModel(project: ProjectRecord): Promise<Model>;
  auxModel(): Promise<Model>;
  /** An agent's turn runs on the project. */
  isBusy(projectId: string): boolean;
  /** The address under which the project is published. */
  webUrl(project: ProjectRecord): Promise<string | null>;
  /** One line of progress for the window. */
  log(line: string): void;
  /** The window's listings take it over at once. */
  listingSaved(save: ListingSave): void;
  redeployBackend(projectId: string): Promise<CloudDeployment>;
}
