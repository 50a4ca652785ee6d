import { pollUntil } from '../../../common/waiting/poll-until.ts';
import type { StoreShotsResult } from '../../../shared/bridge/areas/release/play-store.ts';
import { dangerWords } from '../../preview/pages/click-smoke.ts';
import { realClock } from '../../preview/pages/clock.ts';
import { pageLook } from '../../preview/pages/in-page/page-look.ts';
import { Album } from './album.ts';
import { clickControl, linkedPaths, removeDevOverlays, scrollOneScreen, scrollToTop } from './in-page.ts';
import { type PreviewPages, RouteList, type Visit, visitPreview } from './visit.ts';

export interface ShotOptions {
  device?: string;
  max?: number;
  locale?: string;
  onProgress?(done: number, total: number): void;
}

const mostShots = 8;
const mostControls = 14;
const budgetMs = 150_000;
const afterClickMs = 1200;
/** A development server may still be building what the first attempt asked for. */
const attempts = [
  { pauseMs: 0, patienceMs: 12_000 },
  { pauseMs: 4_000, patienceMs: 20_000 },
  { pauseMs: 8_000, patienceMs: 20_000 },
];

/** Walks through a running preview at a phone's size and keeps its fully loaded, distinct screens. */
export function captureStoreScreenshots(
  windows: PreviewPages,
  url: string,
  routes: readonly string[],
  { device, locale, max = routes.length, onProgress }: ShotOptions = {},
  clock = realClock,
): Promise<StoreShotsResult> {
  const screen = device === 'iphone' ? { width: 430, height: 932 } : { width: 360, height: 640 };
  const wanted = Math.min(mostShots, Math.max(1, max));
  return visitPreview(
    { windows, clock },
    url,
    { name: 'store-shots', ...screen, scale: 3, locale },
    (visit) => new Tour(visit, routes, wanted, onProgress).walk(),
  );
}

class Tour {
  readonly #visit: Visit;
  readonly #routes: RouteList;
  readonly #max: number;
  readonly #onProgress: ShotOptions['onProgress'];
  readonly #deadline: number;
  readonly #album = new Album();
  readonly #why: string[] = [];

  constructor(visit: Visit, routes: readonly string[], max: number, onProgress: ShotOptions['onProgress']) {
    this.#visit = visit;
    this.#routes = new RouteList(routes, 3 * max);
    this.#max = max;
    this.#onProgress = onProgress;
    this.#deadline = visit.clock.now() + budgetMs;
  }

  async walk(): Promise<StoreShotsResult> {
    for (const route of this.#routes) {
      if (!this.#goesOn()) break;
      await this.#tour(route).catch((error: unknown) => console.warn(`[store-shots] ${route}:`, error));
    }
    return { shots: this.#album.shots, skipped: this.#why.length, why: this.#why };
  }

  #goesOn = () => this.#album.shots.length < this.#max && this.#visit.clock.now() < this.#deadline;

  async #tour(route: string): Promise<void> {
    const { run, clock, traffic, page } = this.#visit;
    if (!(await this.#open(route))) return;
    await this.#shoot(route);
    if (this.#album.shots.length < this.#max && (await run(scrollOneScreen))) {
      await clock.sleep(700);
      await this.#shoot(`${route}#2`);
      await run(scrollToTop);
      await clock.sleep(300);
    }
    this.#routes.add(await run(linkedPaths, 20, true));
    traffic.blockWrites = true;
    try {
      for (let place = 0; place < mostControls && this.#goesOn(); place += 1) {
        if (!(await this.#tryControl(route, place))) break;
      }
    } finally {
      // A page may save a click much later, or as it is left.
      await page.load('about:blank');
      traffic.blockWrites = false;
    }
  }

  /** Whether there was a control at this place. */
  async #tryControl(route: string, place: number): Promise<boolean> {
    const { run, clock, serverErrors } = this.#visit;
    const from = this.#path();
    serverErrors.length = 0;
    const outcome = await run(clickControl, place, dangerWords);
    if (outcome !== 'clicked') return outcome === 'passed';
    await clock.sleep(afterClickMs);
    const to = this.#path();
    if (to === from) {
      if (!(await this.#fault()) && (await this.#shoot(`${from}#c${place}`))) await this.#open(route);
    } else if (this.#routes.see(to)) {
      await this.#visit.settle();
      const fault = await this.#fault();
      if (fault) this.#why.push(`${to}: ${fault}`);
      else await this.#shoot(to);
      // The page may be gone before it has answered.
      await run(() => history.back()).catch(() => {});
      await clock.sleep(afterClickMs);
      if (this.#path() !== from) await this.#open(route);
    }
    return true;
  }

  async #open(route: string): Promise<boolean> {
    let fault = '';
    for (const { pauseMs, patienceMs } of attempts) {
      if (pauseMs > 0 && !this.#goesOn()) break;
      await this.#visit.clock.sleep(pauseMs);
      await this.#visit.load(route, patienceMs);
      fault = await this.#fault({ forgiving: pauseMs > 0 });
      if (!fault) return true;
    }
    this.#why.push(`${route}: ${fault}`);
    return false;
  }

  /** Why the screen is not fit for a store; empty when it is. */
  async #fault({ forgiving = false } = {}): Promise<string> {
    const { run, clock, serverErrors } = this.#visit;
    // The browser's own page about a server that doesn't answer has words enough to pass for content.
    if (!(await run(() => location.protocol.startsWith('http')))) return serverErrors.at(-1) ?? 'error';
    const settled = async () => {
      const look = await run(pageLook);
      return look === 'loading' ? undefined : look;
    };
    const look = (await pollUntil(settled, { everyMs: 1000, timeoutMs: 10_000, ...clock })) ?? 'loading';
    return look || (!forgiving && serverErrors.at(-1)) || '';
  }

  async #shoot(label: string): Promise<boolean> {
    await this.#visit.run(removeDevOverlays);
    await this.#visit.clock.sleep(200);
    const kept = await this.#album.add(this.#visit.page, label);
    if (kept) this.#onProgress?.(this.#album.shots.length, this.#max);
    return kept;
  }

  #path(): string {
    const { pathname, search } = new URL(this.#visit.page.url);
    return pathname + search;
  }
}
