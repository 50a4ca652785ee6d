import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { answerFromFolder } from '../../../common/files/answer-from-folder.ts';
import type { StoredApp } from '../apps.ts';
import type { Cloud } from '../cloud.ts';
import type { Kept } from '../kept.ts';
import { siteEnvironment } from './environment.ts';
import { NextServer } from './next-server.ts';
import { sendNotice } from './notices.ts';
import { type Site, SiteDoor } from './site-door.ts';
import type { SitePlan } from './site-plan.ts';

/** A built deployment. It keeps the variables that it was built with. */
export interface Version extends SitePlan {
  id: string;
  variables: Record<string, string>;
}

type LiveSites = { ofApp: Record<string, { version: Version; port: number }> };

/** The sites that are live, each at a port of its own. */
export class Hosting {
  readonly #cloud: Cloud;
  readonly #kept: Kept<LiveSites>;
  readonly #doors = new Map<string, SiteDoor>();

  constructor(cloud: Cloud) {
    this.#cloud = cloud;
    const version = { id: 'string', kind: 'string', root: 'string', variables: { '*': 'string' } } as const;
    this.#kept = cloud.keep<LiveSites>(
      'sites',
      { ofApp: {} },
      { ofApp: { '*': { version, port: 'number' } } },
    );
    for (const [appId, live] of Object.entries(this.#kept.value.ofApp)) {
      const stored = cloud.apps.find(appId);
      if (stored) void this.#show(stored, live.version, this.#siteOf(stored, live.version));
    }
  }

  /** Holds a deployment's archive, its `code` and the home of its programs. */
  folderOf(appId: string, versionId = ''): string {
    return join(this.#cloud.folder, 'sites', appId, versionId);
  }

  liveVersionOf(appId: string): string | undefined {
    return this.#kept.value.ofApp[appId]?.version.id;
  }

  /** Visitors get the new version only once it runs; if it doesn't, the old one stays. */
  async goLive(stored: StoredApp, version: Version): Promise<void> {
    const site = this.#siteOf(stored, version);
    if (site instanceof NextServer) await site.wake();
    await this.#show(stored, version, site);
  }

  /** Removes the files of all versions but the live one and those that are spared. */
  async tidy(appId: string, isSpared: (versionId: string) => boolean): Promise<void> {
    for (const id of await readdir(this.folderOf(appId)).catch(() => [])) {
      if (id === this.liveVersionOf(appId) || isSpared(id)) continue;
      await rm(this.folderOf(appId, id), { recursive: true, force: true, maxRetries: 3 });
    }
  }

  async remove(appId: string): Promise<void> {
    this.#kept.change(({ ofApp }) => delete ofApp[appId]);
    await this.#doors.get(appId)?.close();
    this.#doors.delete(appId);
    await rm(this.folderOf(appId), { recursive: true, force: true, maxRetries: 3 });
  }

  async close(): Promise<void> {
    await Promise.all([...this.#doors.values()].map((door) => door.close()));
  }

  async #show(stored: StoredApp, version: Version, site: Site): Promise<void> {
    const { app } = stored;
    const opened = this.#doors.get(app.id);
    const door = opened ?? new SiteDoor(site, () => app.custom_domain);
    this.#doors.set(app.id, door);
    const lastPort = this.#kept.value.ofApp[app.id]?.port;
    const port = opened && lastPort ? lastPort : await door.open(lastPort);
    if (opened) await door.show(site);
    this.#kept.change(({ ofApp }) => Object.assign(ofApp, { [app.id]: { version, port } }));
    this.#cloud.apps.change(stored, { status: 'published', published_url: `http://localhost:${port}` });
  }

  #siteOf(stored: StoredApp, { id, kind, root, variables }: Version): Site {
    const home = this.folderOf(stored.app.id, id);
    const folder = join(home, 'code', root);
    if (kind === 'static')
      return { answer: (request, response) => answerFromFolder(folder, request, response) };
    const detail = `${stored.app.name} · ${id}`;
    if (kind === 'notice')
      return { answer: (request, response) => sendNotice(request, response, 'unbuilt', detail) };
    // The database may have had to move to another port since the build.
    const managed = () => Object.entries(stored.env).filter(([, variable]) => variable.managed);
    const env = () => {
      const current = Object.fromEntries(managed().map(([key, { value }]) => [key, value]));
      return siteEnvironment({ ...variables, ...current }, home);
    };
    return new NextServer({ folder, env, idleMs: () => this.#cloud.settings.idleMs });
  }
}
