import type { CloudClient } from '../cloud/client.ts';
import type { SyncRow } from '../cloud/endpoints/sync.ts';
import { unlessGone } from '../operations/errors.ts';

const freshMs = 30_000;

export const isShared = (row: SyncRow | null | undefined): row is SyncRow =>
  !!row && (row.role === 'editor' || row.member_count > 1 || row.invite_count > 0);

/** The cloud's copies of the signed-in person's projects, remembered for a short while. */
export class SyncRows {
  readonly #cloud: Pick<CloudClient, 'listSyncs' | 'syncMeta'>;
  #cached?: { rows: SyncRow[]; at: number };
  /** An answer that was on its way during a change may be older than that. */
  #changes = 0;

  constructor(cloud: Pick<CloudClient, 'listSyncs' | 'syncMeta'>) {
    this.#cloud = cloud;
  }

  async list(force = false): Promise<SyncRow[]> {
    if (!force && this.#cached && Date.now() - this.#cached.at < freshMs) return this.#cached.rows;
    const changes = this.#changes;
    const { syncs } = await this.#cloud.listSyncs();
    this.#cached = changes === this.#changes ? { rows: syncs, at: Date.now() } : undefined;
    return syncs;
  }

  /** What the cloud said last, however long ago; null when it had none. */
  last(projectId: string): SyncRow | null | undefined {
    return this.#cached && (this.#cached.rows.find(({ project_id }) => project_id === projectId) ?? null);
  }

  async of(projectId: string, force = false): Promise<SyncRow | undefined> {
    if (force && isShared(this.last(projectId))) return this.ask(projectId);
    return (await this.list(force)).find(({ project_id }) => project_id === projectId);
  }

  /** Asks the cloud about this one project. */
  async ask(projectId: string): Promise<SyncRow | undefined> {
    const changes = this.#changes;
    const found = await unlessGone(this.#cloud.syncMeta(projectId));
    if (changes === this.#changes) this.remember(projectId, found?.sync);
    else this.drop();
    return found?.sync;
  }

  /** What the cloud says of one project now: without a row, it has no copy. */
  remember(projectId: string, row?: SyncRow): void {
    this.#changes++;
    if (!this.#cached) return;
    const others = this.#cached.rows.filter(({ project_id }) => project_id !== projectId);
    this.#cached.rows = row ? [row, ...others] : others;
  }

  drop(): void {
    this.#changes++;
    this.#cached = undefined;
  }
}
