import type { HiddenPage, WebRequest } from '../../../../desktop/windows.ts';
import { isWrite, originOf } from '../addresses.ts';
import { type Clock, realClock } from '../clock.ts';

const blockedError = 'net::ERR_BLOCKED_BY_CLIENT';
const pollMs = 100;

/** Next.js fetches the page behind a link and puts it in the place of this one itself. */
const isNextPage = (url: string) => /[?&]_rsc=/.test(url);

interface Quiet {
  quietMs: number;
  timeoutMs: number;
  isEnough?(): Promise<boolean>;
}

/** What one page asks of servers: how busy it is, and which of it is held back. */
export class PageTraffic {
  /** Holds back what might change something on a server. */
  blockWrites = false;
  #onlyOrigin: string | undefined;
  #clock: Clock;
  #blocked = 0;
  /** Requests that were held back, of which the page has yet to hear. */
  #unheard = 0;
  /** The addresses of requests that nobody has answered yet. */
  #open: string[] = [];
  #lastActivity: number;
  /** Addresses that the page itself is on its way to. */
  #leavingFor: string[] = [];

  constructor({ onlyOrigin, clock = realClock }: { onlyOrigin?: string; clock?: Clock } = {}) {
    this.#onlyOrigin = onlyOrigin;
    this.#clock = clock;
    this.#lastActivity = clock.now();
  }

  get blockedCount(): number {
    return this.#blocked;
  }

  countBlocked(): void {
    this.#blocked += 1;
  }

  /** What an earlier page has left unanswered keeps the next one from counting as quiet. */
  forgetRequests(): void {
    this.#open = [];
    this.#unheard = 0;
  }

  /** Whether another page is about to take this one's place. */
  get isLeaving(): boolean {
    return this.#leavingFor.length > 0;
  }

  /** Whether the page has yet to hear that a request was held back. */
  get isRefusing(): boolean {
    return this.#unheard > 0;
  }

  readonly allow = (request: WebRequest): boolean => {
    const isOutside = this.#onlyOrigin !== undefined && originOf(request.url) !== this.#onlyOrigin;
    if (!isOutside && !(this.blockWrites && isWrite(request))) return true;
    this.countBlocked();
    this.#unheard += 1;
    return false;
  };

  watch(page: HiddenPage): void {
    page.on('request', ({ url, kind, frame }) => {
      const isNewPage = kind === 'Document' && frame === 'top';
      if (isNewPage || isNextPage(url)) this.#leavingFor.push(url);
      // A page that another one replaces no longer tells how its requests end.
      if (isNewPage) this.forgetRequests();
      this.#open.push(url);
      this.#lastActivity = this.#clock.now();
    });
    const end = (url: string) => {
      for (const urls of [this.#leavingFor, this.#open]) {
        const at = urls.indexOf(url);
        if (at >= 0) urls.splice(at, 1);
      }
      this.#lastActivity = this.#clock.now();
    };
    page.on('answered', ({ url }) => end(url));
    page.on('failed', ({ url, error }) => {
      if (error !== blockedError) end(url);
      else if (this.#unheard > 0) this.#unheard -= 1;
    });
  }

  /** Until nothing has been asked for `quietMs` or `isEnough` says so, but no longer than `timeoutMs`. */
  async waitUntilQuiet({ quietMs, timeoutMs, isEnough }: Quiet): Promise<void> {
    const end = this.#clock.now() + timeoutMs;
    const isQuiet = () => this.#open.length === 0 && this.#clock.now() - this.#lastActivity >= quietMs;
    while (!(await isEnough?.()) && !isQuiet() && this.#clock.now() < end) await this.#clock.sleep(pollMs);
  }
}
