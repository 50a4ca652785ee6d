import { join } from 'node:path';
import { fieldOf } from '../../../../shared/as-object.ts';
import type { CloudBuild } from '../../../../shared/records/publishing/cloud-app.ts';
import { messageOf } from '../../../operations/errors.ts';
import { type Clock, watchersClock } from '../clock.ts';
import { ProjectEntries } from '../project-entries.ts';

export interface TestflightNeeds {
  userDataDir: string;
  log(line: string): void;
  status(projectId: string, buildId: string): Promise<CloudBuild['status'] | null>;
  submit(projectId: string, buildId: string): Promise<unknown>;
  /** Whether the review information is confirmed; null when that can't be told. */
  allowed(projectId: string): Promise<boolean | null>;
  /** Whether the cloud has a submission of the build. */
  existing(projectId: string, buildId: string): Promise<boolean | null>;
}

export type TestflightOutcome = 'uploaded' | 'failed' | 'skipped';

interface Watch {
  buildId: string;
  /** When it began; 0 when unknown. */
  at?: number;
  /** The cloud submits this build itself. */
  cloud?: true;
}

const pollMs = 8_000;
const polls = 300;
const resumeAgeMs = 6 * 60 * 60_000;
/** The cloud's own submission gets this many more polls to appear. */
const cloudPolls = 5;
const longestSendingMs = 340_000;
/** Until the board has surely seen the new submission. */
const sentMs = 60_000;
const deadEnds: ReadonlySet<CloudBuild['status'] | null> = new Set(['failed', 'canceled', 'needs_build']);

const isWatch = (value: unknown): value is Watch => typeof fieldOf(value, 'buildId') === 'string';

/** Brings an iOS build to TestFlight once it is ready, also when the board is closed or Tova was restarted. */
export class TestflightWatcher {
  readonly #pending = new Map<string, Watch>();
  /** By project, the time until which it counts as being sent. */
  readonly #sending = new Map<string, number>();
  readonly #file: ProjectEntries<Watch>;
  readonly #needs: TestflightNeeds;
  readonly #clock: Clock;

  constructor(needs: TestflightNeeds, clock = watchersClock) {
    const path = join(needs.userDataDir, 'tf-uploads.json');
    this.#file = new ProjectEntries(path, isWatch, `[publish] ${path} is out of reach:`);
    this.#needs = needs;
    this.#clock = clock;
  }

  /** Replaces the project's earlier watch. Never fails. */
  async watch(
    projectId: string,
    buildId: string,
    at = this.#clock.now(),
    cloud = false,
  ): Promise<TestflightOutcome> {
    const watch: Watch = { buildId, at, ...(cloud && { cloud }) };
    this.#pending.set(projectId, watch);
    await this.#file.set(projectId, watch);
    const ready = await this.#becomesReady(projectId, watch);
    if (this.#pending.get(projectId) !== watch) return 'skipped';
    if (ready) this.#sending.set(projectId, this.#clock.now() + longestSendingMs);
    // It leaves the file first, so that a restart can't hand it over a second time.
    await this.cancel(projectId, buildId);
    if (!ready) return 'skipped';
    const outcome = await this.#hand(projectId, watch);
    this.#sending.set(projectId, outcome === 'uploaded' ? this.#clock.now() + sentMs : 0);
    return outcome;
  }

  /** With a build, only a watch of that one ends. */
  cancel(projectId: string, buildId?: string): Promise<void> {
    const isMeant = (watch?: Watch) => !buildId || watch?.buildId === buildId;
    if (isMeant(this.#pending.get(projectId))) this.#pending.delete(projectId);
    return this.#file.remove(projectId, isMeant);
  }

  has(projectId: string): boolean {
    return this.#pending.has(projectId) || this.#clock.now() < (this.#sending.get(projectId) ?? 0);
  }

  /** A build is being handed over. No restart takes that up again. */
  get sending(): boolean {
    return this.#sending.values().some((until) => this.#clock.now() < until);
  }

  viaCloud(projectId: string): boolean {
    return this.#pending.get(projectId)?.cloud === true;
  }

  /** Takes up the watches of the last run, unless they are too old, and answers their number. */
  async resume(): Promise<number> {
    const fresh = (await this.#file.read()).filter(([, { at = 0 }]) => this.#clock.now() - at < resumeAgeMs);
    for (const [projectId, { buildId, at, cloud }] of fresh) void this.watch(projectId, buildId, at, cloud);
    return fresh.length;
  }

  async #becomesReady(projectId: string, watch: Watch): Promise<boolean> {
    for (let poll = 0; poll < polls; poll += 1) {
      await this.#clock.sleep(pollMs);
      if (this.#pending.get(projectId) !== watch) return false;
      const status = await this.#needs.status(projectId, watch.buildId).catch(() => null);
      if (status === 'ready' || deadEnds.has(status)) return status === 'ready';
    }
    return false;
  }

  async #hand(projectId: string, { buildId, cloud }: Watch): Promise<TestflightOutcome> {
    const { allowed, existing, submit, log } = this.#needs;
    if ((await allowed(projectId).catch(() => null)) === false) {
      log('[publish] 审核信息还没确认，先不自动传 TestFlight');
      return 'skipped';
    }
    const exists = () => existing(projectId, buildId).catch(() => null);
    for (let poll = 0; poll <= (cloud ? cloudPolls : 0); poll += 1) {
      if (poll > 0) await this.#clock.sleep(pollMs);
      if (await exists()) return 'uploaded';
    }
    try {
      await submit(projectId, buildId);
      return 'uploaded';
    } catch (error) {
      if (await exists()) return 'uploaded';
      log(`[publish] 打好后自动传 TestFlight 没成功:${messageOf(error)}`);
      return 'failed';
    }
  }
}
