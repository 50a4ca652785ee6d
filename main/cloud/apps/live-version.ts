import { publishSourceOf } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { type CloudDeployment, liveOf } from '../../../shared/records/publishing/cloud-app.ts';
import type { Git } from '../../git/git.ts';
import type { ProjectManager } from '../../projects/manager.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';
import { isOther } from '../../sync/status.ts';
import type { CloudClient } from '../client.ts';
import type { CloudApps } from './ensure-cloud-app.ts';

/** Where the version lies that is online: in this project, in a newer state of it, or only where it was sent from. */
export type LivePlace = 'here' | 'newer' | 'elsewhere';

export interface LivePlaceParts {
  cloud: Pick<CloudClient, 'syncMeta'>;
  settings: Pick<ProjectSettings, 'read'>;
  git: Pick<Git, 'versionNames'>;
}

export async function readLivePlace(
  parts: LivePlaceParts,
  project: ProjectRecord,
  live: CloudDeployment | undefined,
): Promise<LivePlace> {
  const name = live?.git_sha;
  if (!name) return 'here';
  const ties = await parts.settings.read(project);
  const names = [...Object.keys(ties.published ?? {}), ...(await parts.git.versionNames(project.dir))];
  if (names.includes(name)) return 'here';
  // Without a copy in the cloud there is none that is newer.
  const copy = await parts.cloud.syncMeta(project.id).catch(() => undefined);
  if (live.trigger === 'github' || (copy && isOther(copy.sync, ties))) return 'newer';
  // Copies that went to other computers or came from there have brought the names of all versions.
  return ties.syncVersion ? 'elsewhere' : 'here';
}

export interface ReplacingParts extends LivePlaceParts, Pick<CloudApps, 'cloudAppOf'> {
  projects: Pick<ProjectManager, 'require'>;
}

/** Going live would take away what visitors see now and what this project doesn't hold. */
export async function replacesForeign(parts: ReplacingParts, projectId: string): Promise<boolean> {
  const project = await parts.projects.require(projectId);
  // The newest commits of its repository are brought before it goes live.
  if (publishSourceOf(project)?.origin === 'repo') return false;
  // What can't be read now will keep the site from going live as well.
  const detail = await parts.cloudAppOf(projectId).catch(() => null);
  return detail !== null && (await readLivePlace(parts, project, liveOf(detail.deployments))) !== 'here';
}
