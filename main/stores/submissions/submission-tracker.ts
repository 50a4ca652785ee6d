import { platformOfTrack } from '../../../shared/products/store-platforms.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { SubmitTrack } from '../../../shared/records/publishing/cloud-app.ts';
import type {
  PendingSubmission,
  StoreAccountChoice,
  SubmitResult,
} from '../../../shared/records/publishing/submission.ts';
import { isForUser, messageOf } from '../../operations/errors.ts';
import { PublishError } from '../../publishing/errors.ts';

export interface SubmissionRequest {
  track: SubmitTrack;
  credential: StoreAccountChoice;
  buildId?: string;
}

/** One submission in preparation for each project, and why the last one failed. */
export class SubmissionTracker {
  readonly #running = new Map<string, SubmissionRequest & { promise: Promise<SubmitResult> }>();
  readonly #failed = new Map<string, { track: SubmitTrack; error: string; forUser: boolean }>();

  /** It tells of no failure at the other store. */
  pending(projectId: string, platform: StorePlatform): PendingSubmission | null {
    const running = this.#running.get(projectId);
    if (running) return { buildId: '', track: running.track, preparing: true };
    const failed = this.#failed.get(projectId);
    return failed && platformOfTrack(failed.track) === platform
      ? { buildId: '', preparing: false, ...failed }
      : null;
  }

  forgetFailure(projectId: string, platform: StorePlatform): void {
    const failed = this.#failed.get(projectId);
    if (failed && platformOfTrack(failed.track) === platform) this.#failed.delete(projectId);
  }

  /** The same request again joins the running one. */
  async run(
    projectId: string,
    request: SubmissionRequest,
    job: () => Promise<SubmitResult>,
  ): Promise<SubmitResult> {
    const running = this.#running.get(projectId);
    if (running && isSame(running, request)) return running.promise;
    if (running) throw new PublishError('pubb.submitPreparing');
    this.#failed.delete(projectId);
    const promise = Promise.resolve()
      .then(job)
      .catch((error: unknown) => {
        this.#failed.set(projectId, {
          track: request.track,
          error: messageOf(error),
          forUser: isForUser(error),
        });
        throw error;
      })
      .finally(() => this.#running.delete(projectId));
    this.#running.set(projectId, { ...request, promise });
    return promise;
  }
}

const isSame = (a: SubmissionRequest, b: SubmissionRequest) =>
  a.track === b.track && a.credential === b.credential && (a.buildId || null) === (b.buildId || null);
