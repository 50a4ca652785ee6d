/*
 * Looks for updates on a timer, from the menu or at the cloud's demand, and takes a newer version
 * through download to installation. Everything hangs on #change: it merges a patch into the state,
 * sends the result out and carries out the step nextStep names, which often leads to another
 * #change. #askFeed and #fetch do the outside work, #fail turns errors into patches. #progress
 * holds what the state doesn't show, so it must be set before the #change that is to be judged by
 * it.
 */
import { after, every } from '../../common/waiting/sleep.ts';
import type { Application } from '../../desktop/application.ts';
import type { Update, Updates } from '../../desktop/updates.ts';
import type { UpdateCheckResult, UpdaterState } from '../../shared/bridge/areas/app.ts';
import { cutText } from '../../shared/text/cut-text.ts';
import { downloadPageUrl } from '../cloud/endpoints/application.ts';
import { messageOf } from '../operations/errors.ts';
import { appText } from '../settings/language.ts';
import { type Presence, waitToInstall } from './install-wait.ts';
import { type Demand, forcedPatch } from './min-version.ts';
import { judgeFailure, nextStep, type Progress } from './policy.ts';
import type { UpdateDialogs } from './update-dialogs.ts';
import { isNewerVersion, releaseNotesText } from './versions.ts';

export interface UpdaterParts {
  application: Pick<
    Application,
    'version' | 'packaged' | 'inApplicationsFolder' | 'moveToApplicationsFolder'
  >;
  cloudUrl: string;
  updates: Updates;
  dialogs: UpdateDialogs;
  presence: Presence;
  /** Gets the whole state at every change. */
  send(state: UpdaterState): void;
}

const firstCheckMs = 8_000;
const checkMs = 4 * 3_600_000;
const retryMs = 60_000;

const warn = (error: unknown) => console.warn('[updater]', messageOf(error));

/** Keeps the installed application current; `policy.ts` decides what follows from each state. */
export class Updater {
  readonly #parts: UpdaterParts;
  readonly #progress: Progress = { fetching: false, cancelled: false, retries: 0, retryPending: false };
  #state: UpdaterState;
  #offer?: Update;
  #download?: AbortController;
  /**
   * Never reset: one wait serves the whole run.
   */
  #waiting = false;
  #endRetry?: () => void;
  /**
   * Keeps background failures from offering the same download by hand again and again.
   */
  #offeredByHand = false;

  constructor(parts: UpdaterParts) {
    const { version, packaged, inApplicationsFolder } = parts.application;
    this.#parts = parts;
    this.#state = { status: 'idle', current: version, manualUrl: downloadPageUrl(parts.cloudUrl) };
    if (!inApplicationsFolder) this.#state.needsMove = true;
    if (!packaged) {
      console.log('[updater] Only an installed application looks for updates');
      return;
    }
    // An application that isn't packaged has returned above, so it never gets these timers.
    after(firstCheckMs, () => void this.checkQuiet());
    every(checkMs, () => void this.checkQuiet());
  }

  state(): UpdaterState {
    return this.#state;
  }

  /** From the menu: the answer comes in a dialog. */
  async check(): Promise<void> {
    const { dialogs, application } = this.#parts;
    const { status, version = '' } = this.#state;
    if (status === 'downloaded') return void (await dialogs.downloaded(version));
    if (status === 'downloading') return void (await dialogs.downloading(version));
    let offer: Update | undefined;
    try {
      // Quiet, because this method shows the failure itself; otherwise two dialogs could answer
      // one click.
      offer = await this.#askFeed({ quietly: true });
    } catch (error) {
      if (!this.#state.version) return void (await dialogs.checkFailed(messageOf(error)));
      // The person has asked, so an earlier offer by hand doesn't silence this one.
      this.#offeredByHand = false;
      return this.#offerByHand(cutText(messageOf(error), 60));
    }
    await (offer ? dialogs.downloading(offer.version) : dialogs.upToDate(application.version));
  }

  async checkQuiet(): Promise<UpdateCheckResult> {
    const { status } = this.#state;
    if (status === 'downloaded' || status === 'downloading') return status;
    // A failed check leaves a found update in place, so the answer can still be 'available'.
    return this.#askFeed().then(
      (offer) => (offer ? 'available' : 'latest'),
      () => (this.#state.status === 'available' ? 'available' : 'failed'),
    );
  }

  async download(): Promise<void> {
    if (!this.#state.version || this.#hasBegun() || this.#progress.fetching) return;
    // Set before the first await: the check below passes through #change, which would otherwise
    // start a second download of the same offer.
    Object.assign(this.#progress, { fetching: true, cancelled: false });
    // The feed may have moved on since; if it can't be reached, the download says so.
    await this.#askFeed({ quietly: true }).catch(() => {});
    const outcome = this.#offer && (await this.#fetch(this.#offer));
    // Must be cleared before the next #change, since nextStep starts no download while it is set.
    // A forced update that was stopped would then stay at 'available'.
    this.#progress.fetching = false;
    if (outcome instanceof Error) this.#fail(outcome);
    else this.#change(outcome ?? {});
  }

  cancel(): void {
    if (this.#state.status !== 'downloading') return;
    // Set before the abort, so that the return to 'available' doesn't start the download anew. A
    // forced update ignores the flag.
    this.#progress.cancelled = true;
    this.#download?.abort();
  }

  install(): void {
    if (this.#state.status === 'downloaded') this.#parts.updates.install();
  }

  moveToApps(): Promise<boolean> {
    return this.#parts.application.moveToApplicationsFolder().catch((error: unknown) => {
      warn(error);
      return false;
    });
  }

  /** What the cloud has just said about its minimum version. */
  demand(demand: Demand | null): void {
    const patch = forcedPatch(this.#state, demand);
    if (patch) this.#change(patch);
    // A check or download already under way needs no push: its next #change sees the forced state.
    if (demand && this.#isResting()) void this.checkQuiet();
  }

  #hasBegun = () => ['downloading', 'downloaded'].includes(this.#state.status);
  #isResting = () => ['idle', 'error'].includes(this.#state.status);

  /** The newer version, if there is one. `quietly`: the caller tells of a failure itself. */
  async #askFeed({ quietly = false } = {}): Promise<Update | undefined> {
    if (!this.#parts.application.packaged) return undefined;
    if (this.#isResting()) this.#change({ status: 'checking' });
    let found: Update;
    try {
      found = await this.#parts.updates.check();
    } catch (error) {
      // A download may have begun while the feed was being asked; its state must not be
      // overwritten by this late failure or, below, by a late answer.
      if (!this.#hasBegun()) this.#fail(error, quietly);
      throw error;
    }
    if (this.#hasBegun()) return this.#offer;
    // An offer that was taken back must not be installed.
    const offer = isNewerVersion(found.version, this.#state.current) ? found : undefined;
    this.#offer = offer;
    this.#change({
      status: offer ? 'available' : 'idle',
      version: offer?.version,
      notes: offer && releaseNotesText(offer),
      percent: offer && 0,
      error: undefined,
    });
    return offer;
  }

  async #fetch(offer: Update): Promise<Partial<UpdaterState> | Error> {
    this.#download = new AbortController();
    const { signal } = this.#download;
    // An earlier refusal is forgotten here; left in place, it would make the next failure of a
    // forced update final at once.
    this.#change({ status: 'downloading', percent: 0, error: undefined, cannotAutoInstall: undefined });
    try {
      await this.#parts.updates.download(offer, {
        signal,
        onPercent: (percent) => this.#change({ percent }),
      });
      return { status: 'downloaded', percent: 100 };
    } catch (error) {
      // Looks at the signal and not at the error, so whatever an aborted download throws counts as
      // stopped, not failed.
      if (signal.aborted) return { status: 'available', percent: 0 };
      return error instanceof Error ? error : new Error(messageOf(error));
    }
  }

  #fail(error: unknown, quietly = false): void {
    warn(error);
    const failure = judgeFailure(this.#state, error);
    // Null means the found update still stands, so the state keeps it and only the log tells of
    // the failure.
    if (!failure) return;
    this.#change(failure.patch);
    if (!failure.byHand || quietly) return;
    const why = failure.byHand === 'unsigned' ? appText('updater.unsigned') : cutText(messageOf(error), 60);
    this.#offerByHand(why).catch(warn);
  }

  async #offerByHand(why: string): Promise<void> {
    // Without a version there is nothing to offer, and a forced update shows no such dialog.
    if (this.#offeredByHand || this.#state.forced || !this.#state.version) return;
    this.#offeredByHand = true;
    await this.#parts.dialogs.offerByHand(this.#state, why);
  }

  #change(patch: Partial<UpdaterState>): void {
    this.#state = { ...this.#state, ...patch };
    this.#parts.send(this.#state);
    // Retries belong to a forced update alone. Once the demand is gone, the pending one is called
    // off and the count starts from 0 for the next demand.
    if (!this.#state.forced) {
      this.#endRetry?.();
      Object.assign(this.#progress, { retries: 0, retryPending: false });
    }
    switch (nextStep(this.#state, this.#progress)) {
      case 'download':
        void this.download();
        break;
      case 'retry':
        this.#retryLater();
        break;
      case 'giveUp':
        // Calls #change from within itself, but just once: with forcedStuck set, nextStep answers
        // 'nothing' for the same error.
        this.#change({ forcedStuck: true });
        break;
      case 'waitToInstall':
        this.#installWhenFree();
        break;
      case 'install':
        this.install();
    }
  }

  #installWhenFree(): void {
    if (this.#waiting) return;
    this.#waiting = true;
    // Passed as a function, so a demand that arrives during the wait is noticed.
    void waitToInstall(this.#parts.presence, () => this.#state.forced !== undefined).then(() =>
      this.install(),
    );
  }

  #retryLater(): void {
    this.#progress.retries += 1;
    this.#progress.retryPending = true;
    // The flag goes down before the check, or a new failure would be taken as still waiting for
    // its retry. The check leads to the download by way of 'available'.
    this.#endRetry = after(retryMs, () => {
      this.#progress.retryPending = false;
      void this.checkQuiet();
    });
  }
}
