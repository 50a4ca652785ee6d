import type { CloudBuild } from '../../shared/records/publishing/cloud-app.ts';
import type { PublishEvent, PublishInflight } from '../../shared/records/publishing/publishing.ts';
import { AppError, messageOf } from '../operations/errors.ts';

/** A step of a publish or a build, told to the window. */
export type TellProgress = (
  step: Omit<PublishEvent, 'type' | 'projectId' | 'startedAt' | 'finished'>,
) => void;

type Work = ({ kind: 'publish' } | { kind: 'build'; profile: CloudBuild['profile'] }) & {
  /** It was asked for away from this computer, where nobody may answer a question. */
  unattended?: boolean;
};

interface Outcome {
  ok: boolean;
  error?: string;
}

export interface WorkInFlightParts {
  push(event: PublishEvent): void;
  /** Nothing has been built in the project yet. */
  isPristine(projectId: string): Promise<boolean>;
  /** Whether what is online was made elsewhere and is no part of the project. */
  replacesForeign(projectId: string): Promise<boolean>;
  askToReplace(): Promise<boolean>;
}

/** The publishes and builds that are under way: one for each project at most. */
export class WorkInFlight {
  readonly #parts: WorkInFlightParts;
  readonly #entries = new Map<string, PublishInflight>();

  constructor(parts: WorkInFlightParts) {
    this.#parts = parts;
  }

  get any(): boolean {
    return this.#entries.size > 0;
  }

  of(projectId: string): PublishInflight | null {
    return this.#entries.get(projectId) ?? null;
  }

  /**
   * Refuses a project that is at work already or holds nothing yet, and replaces nothing newer unasked. Once begun, the
   * window hears of the end however it comes; `outcomeOf` is for work that answers a failure instead of throwing it.
   */
  async run<T>(
    projectId: string,
    { unattended, ...work }: Work,
    task: (tell: TellProgress) => Promise<T>,
    outcomeOf: (result: T) => Outcome = () => ({ ok: true }),
  ): Promise<T> {
    const { isPristine, replacesForeign, askToReplace } = this.#parts;
    this.#refuseSecond(projectId);
    if (await isPristine(projectId)) throw new AppError('publish.pristineBlocked');
    if ((await replacesForeign(projectId)) && (unattended || !(await askToReplace())))
      throw new AppError('publish.keptForeign');
    // Nothing is waited for between looking and entering.
    this.#refuseSecond(projectId);
    const entry: PublishInflight = { ...work, startedAt: Date.now(), last: null };
    this.#entries.set(projectId, entry);

    try {
      const result = await task((step) => {
        entry.last = { type: 'publish', projectId, startedAt: entry.startedAt, ...step };
        this.#parts.push(entry.last);
      });
      this.#finish(projectId, outcomeOf(result));
      return result;
    } catch (error) {
      this.#finish(projectId, { ok: false, error: messageOf(error) });
      throw error;
    }
  }

  #refuseSecond(projectId: string): void {
    const running = this.of(projectId);
    if (running) throw new AppError(running.kind === 'build' ? 'build.inProgress' : 'publish.inProgress');
  }

  #finish(projectId: string, outcome: Outcome): void {
    const error = outcome.error ?? this.of(projectId)?.last?.error;
    this.#entries.delete(projectId);
    const phase = outcome.ok ? 'ready' : 'failed';
    this.#parts.push({ type: 'publish', projectId, phase, finished: true, ...(error && { error }) });
  }
}
