import type { BackfillResult } from '../../shared/bridge/areas/git.ts';
import { cloudTexts } from '../../shared/text/cloud-texts.ts';
import type { ChatHub } from '../agent/chat/hub.ts';
import type { CloudApps } from '../cloud/apps/ensure-cloud-app.ts';
import type { CloudClient } from '../cloud/client.ts';
import type { ProjectManager } from '../projects/manager.ts';
import type { ProjectSettings } from '../projects/records/settings.ts';
import type { RepoLinkManager } from './link-manager.ts';

export interface BackfillParts extends Pick<CloudApps, 'cloudAppIdOf'> {
  projects: Pick<ProjectManager, 'list' | 'get'>;
  settings: Pick<ProjectSettings, 'read'>;
  hub: Pick<ChatHub, 'hasWorkedOn'>;
  cloud: Pick<CloudClient, 'listApps'>;
  links: Pick<RepoLinkManager, 'createManaged'>;
}

/** Gives older projects a repository that the cloud keeps. */
export class RepoBackfill {
  readonly #parts: BackfillParts;

  constructor(parts: BackfillParts) {
    this.#parts = parts;
  }

  /** The person's own projects that have something to keep and no repository, on whichever computer it was linked. */
  async pending(): Promise<{ id: string; name: string }[]> {
    const { projects, settings, hub, cloud, cloudAppIdOf } = this.#parts;
    const found: { id: string; name: string }[] = [];
    for (const project of await projects.list()) {
      if (project.git || (await settings.read(project)).sharedFrom) continue;
      if (await hub.hasWorkedOn(project)) found.push({ id: project.id, name: project.name });
    }
    if (found.length === 0) return found;
    const { apps } = await cloud.listApps();
    const linked = new Set(apps.filter(({ git_repo }) => git_repo).map(({ id }) => id));
    const appIds = await Promise.all(found.map(({ id }) => cloudAppIdOf(id)));
    return found.filter((_, place) => !linked.has(appIds[place] ?? ''));
  }

  async createAll(ids: string[]): Promise<BackfillResult> {
    const { projects, links } = this.#parts;
    const result: BackfillResult = { created: [], failed: [] };
    for (const id of ids) {
      const project = await projects.get(id);
      if (!project || project.git) continue;
      const { ok, message } = await links.createManaged(project);
      if (ok) result.created.push(project.name);
      else result.failed.push({ name: project.name, message });
      if (!ok && cloudTexts.planFull.test(message)) return { ...result, stopped: message };
    }
    return result;
  }
}
