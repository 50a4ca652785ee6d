import { hasOwnServer, sideOf } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { liveOf } from '../../../shared/records/publishing/cloud-app.ts';
import type { CloudApps } from '../../cloud/apps/ensure-cloud-app.ts';
import { type LocalFactsParts, withLocalFacts } from '../../cloud/apps/local-facts.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';
import type { CloudStatus } from '../context/cloud-status.ts';

const freshMs = 60_000;
const unpublished = { publishedUrl: null, publishedAt: null };

export interface CloudStatusParts extends LocalFactsParts, Pick<CloudApps, 'cloudAppOf'> {
  settings: Pick<ProjectSettings, 'read' | 'isLiveElsewhere'>;
  session: { isLoggedIn(): boolean };
}

/** Whether projects are online; the cloud is asked about each at most once a minute. */
export class CloudStatuses {
  readonly #parts: CloudStatusParts;
  readonly #known = new Map<string, { time: number; value?: CloudStatus }>();

  constructor(parts: CloudStatusParts) {
    this.#parts = parts;
  }

  /** undefined: the cloud could not tell. */
  async of(project: ProjectRecord): Promise<CloudStatus | undefined> {
    if (!this.#parts.session.isLoggedIn()) return { loggedIn: false, ...unpublished };
    const known = this.#known.get(project.id);
    if (known && Date.now() - known.time < freshMs) return known.value;
    const value = await this.#lookUp(project).catch(() => undefined);
    this.#known.set(project.id, { time: Date.now(), value });
    return value;
  }

  invalidate(projectId: string): void {
    this.#known.delete(projectId);
  }

  async #lookUp(project: ProjectRecord): Promise<CloudStatus> {
    const onlyInStores = sideOf(project) === 'app' && !hasOwnServer(project);
    const detail = await this.#parts.cloudAppOf(project.id);
    const liveElsewhere = await this.#parts.settings.isLiveElsewhere(project);
    if (!detail) return { loggedIn: true, ...unpublished, onlyInStores, liveElsewhere };
    const { app, deployments, local } = await withLocalFacts(this.#parts, project, detail);
    const live = liveOf(deployments);
    return {
      loggedIn: true,
      publishedUrl: app.published_url ?? null,
      publishedAt: live?.finished_at ?? live?.created_at ?? null,
      changedSincePublish: local?.changed,
      onlyInStores,
      liveElsewhere,
    };
  }
}
