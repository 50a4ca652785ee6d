import { orStopped } from '../../common/waiting/or-stopped.ts';
import type { CloudClient } from '../cloud/client.ts';
import { sharedLockedError } from '../operations/errors.ts';
import type { ThisDevice } from './device.ts';

const renewEveryMs = 120_000;

/** The locks that this computer holds in the cloud. One outlives its turn until that turn is uploaded. */
export class TurnLocks {
  readonly #cloud: Pick<CloudClient, 'syncLock'>;
  readonly #device: ThisDevice;
  /** With a timer for as long as the turn runs. */
  readonly #held = new Map<string, NodeJS.Timeout | undefined>();

  constructor(cloud: Pick<CloudClient, 'syncLock'>, device: ThisDevice) {
    this.#cloud = cloud;
    this.#device = device;
  }

  async acquire(projectId: string, stopped?: AbortSignal): Promise<void> {
    const answer = this.#tell(projectId, 'acquire');
    await orStopped(answer, stopped).catch((error: unknown) => {
      if (stopped?.aborted) answer.then(() => this.#giveBack(projectId)).catch(() => {});
      throw sharedLockedError(error) ?? error;
    });
    clearInterval(this.#held.get(projectId));
    this.#held.set(projectId, setInterval(() => this.#tryTo(projectId, 'acquire'), renewEveryMs).unref());
  }

  /** A lock that comes after Stop, unless the next turn has it by then. */
  async #giveBack(projectId: string): Promise<void> {
    if (!this.#held.has(projectId)) await this.#tryTo(projectId, 'release');
  }

  /** Answers whether there is a lock that waits for an upload now. */
  endTurn(projectId: string): boolean {
    if (!this.#held.has(projectId)) return false;
    clearInterval(this.#held.get(projectId));
    this.#held.set(projectId, undefined);
    return true;
  }

  /** Leaves the lock of a running turn alone. Answers whether there was one to release, if only `left` by an earlier run. */
  async releaseLock(projectId: string, left = false): Promise<boolean> {
    if (this.#held.get(projectId) || !(this.#held.delete(projectId) || left)) return false;
    await this.#tryTo(projectId, 'release');
    return true;
  }

  async #tell(projectId: string, action: 'acquire' | 'release'): Promise<void> {
    await this.#cloud.syncLock(projectId, action, (await this.#device.read()).id);
  }

  /** A lock that the cloud hears nothing of ends by itself. */
  #tryTo(projectId: string, action: 'acquire' | 'release'): Promise<void> {
    return this.#tell(projectId, action).catch((error: unknown) => {
      console.warn(`[sync] Couldn't ${action} the lock of ${projectId}:`, error);
    });
  }
}
