import { saysDiskFull } from '../../../common/files/writing/disk-full.ts';
import { orStopped } from '../../../common/waiting/or-stopped.ts';
import { pollUntil } from '../../../common/waiting/poll-until.ts';
import type { Sleep } from '../../../common/waiting/sleep.ts';
import { within } from '../../../common/waiting/within.ts';
import type { SiteWindow } from '../../../desktop/windows.ts';
import { AppError, messageOf } from '../../operations/errors.ts';
import { serviceHosts } from '../../settings/service-hosts.ts';

export interface SiteClock {
  now(): number;
  sleep: Sleep;
}

export interface ExpectedDownload {
  readonly started: boolean;
  /** `undefined` when it isn't there in time. Throws when the download broke off. */
  text(limitMs: number): Promise<string | undefined>;
}

const scriptLimitMs = 30_000;
/** A page may be usable long before the last of its pictures has come. */
const loadLimitMs = 30_000;

/** Drives a window of a site with page scripts. Once the window is closed, every step fails with `whenClosed()`. */
export class SiteDriver {
  readonly window: SiteWindow;
  readonly #clock: SiteClock;
  readonly #closed = new AbortController();

  constructor(window: SiteWindow, clock: SiteClock, whenClosed: () => Error) {
    this.window = window;
    this.#clock = clock;
    const end = () => this.#closed.abort(whenClosed());
    if (window.closed) end();
    else window.on('closed', end);
  }

  get onSignInHost(): boolean {
    return URL.parse(this.window.url)?.origin === serviceHosts.appleSignIn;
  }

  now(): number {
    return this.#clock.now();
  }

  pause(ms: number): Promise<void> {
    return this.#clock.sleep(ms, this.#closed.signal);
  }

  /** A page that sends the browser elsewhere at once is no failure. */
  async load(url: string): Promise<void> {
    const loading = this.window.load(url).catch((error: unknown) => {
      const reason = messageOf(error);
      if (reason.startsWith('net::') && reason !== 'net::ERR_ABORTED')
        throw new AppError('apple.unreachable', { reason });
    });
    await this.#whileOpen(within(loadLimitMs, loading));
  }

  /** The answer as text: `wait` when the script couldn't run or finish, `late` when it takes too long. */
  async js(script: string, { limitMs = scriptLimitMs, late = 'wait' } = {}): Promise<string> {
    const answer = this.window.run(script).then(
      (value) => String(value ?? ''),
      () => 'wait',
    );
    return (await this.#whileOpen(within(limitMs, answer))) ?? late;
  }

  /** Asks at once and then again and again, until there is an answer; `undefined` when the time is over. */
  poll<T>(ask: () => Promise<T | undefined> | T | undefined, limitMs: number, everyMs: number) {
    return pollUntil(ask, { ...this.#clock, everyMs, timeoutMs: limitMs, signal: this.#closed.signal });
  }

  /** Runs the script until its answer passes the test or the time is over, and answers the last one. */
  async until(script: string, test: (answer: string) => boolean, limitMs: number, everyMs = 700) {
    let answer = 'wait';
    const ask = async () => {
      answer = await this.js(script);
      return test(answer) || undefined;
    };
    await this.poll(ask, limitMs, everyMs);
    return answer;
  }

  /** Raises and focuses. A window that was hidden may load its page anew. */
  show(): Promise<void> {
    return this.#whileOpen(this.window.show());
  }

  hide(): Promise<void> {
    return this.#whileOpen(this.window.hide());
  }

  async untilClosed(): Promise<void> {
    const { signal } = this.#closed;
    if (!signal.aborted) await new Promise((resolve) => signal.addEventListener('abort', resolve));
  }

  /** Catches the profile's next download while `work` runs. No work begins whose file would find no room. */
  async withDownload<T>(work: (download: ExpectedDownload) => Promise<T>): Promise<T> {
    const caught = await this.window.catchDownload().catch((error: unknown) => {
      throw saysDiskFull(error) ? new AppError('err.diskFull') : error;
    });
    let ended = false;
    const end = () => {
      ended = true;
    };
    caught.text.then(end, end);
    const arrived = () => (ended ? caught.text : undefined);
    try {
      return await work({
        get started() {
          return caught.started;
        },
        // What has come counts, also when the window was closed just then.
        text: (limitMs) =>
          this.poll(arrived, limitMs, 100).catch((error: unknown) => arrived() ?? Promise.reject(error)),
      });
    } finally {
      caught.stop();
    }
  }

  async #whileOpen<T>(work: Promise<T>): Promise<T> {
    const { signal } = this.#closed;
    try {
      return await orStopped(work, signal);
    } finally {
      signal.throwIfAborted();
    }
  }
}
