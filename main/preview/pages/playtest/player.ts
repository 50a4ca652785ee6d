import type { HiddenPage } from '../../../../desktop/windows.ts';
import type { Clock } from '../clock.ts';
import { phoneView } from '../inspection.ts';

export const centre = { x: phoneView.width / 2, y: phoneView.height / 2 };

export interface Point {
  x: number;
  y: number;
}

/** Somebody with a phone in their hand. What can't be done is left out: the game tells how it went. */
export class Player {
  #page: HiddenPage;
  #clock: Clock;

  constructor(page: HiddenPage, clock: Clock) {
    this.#page = page;
    this.#clock = clock;
  }

  async tapAt({ x, y }: Point): Promise<void> {
    await this.#touch('down', x, y);
    await this.#clock.sleep(60);
    await this.#touch('up', x, y);
  }

  async pressKey(key: 'Left' | 'Right' | 'Space', holdMs = 250): Promise<void> {
    await this.#page.key('down', key).catch(() => {});
    await this.#clock.sleep(holdMs);
    await this.#page.key('up', key).catch(() => {});
  }

  async swipeAcross(direction: 'left' | 'right'): Promise<void> {
    const y = Math.round(phoneView.height * 0.6);
    const start = Math.round(phoneView.width * (direction === 'right' ? 0.25 : 0.75));
    const step = direction === 'right' ? 30 : -30;
    await this.#touch('down', start, y);
    for (let moved = 1; moved <= 6; moved += 1) {
      await this.#clock.sleep(30);
      await this.#touch('move', start + moved * step, y);
    }
    await this.#touch('up', start + 6 * step, y);
  }

  #touch(kind: 'down' | 'move' | 'up', x: number, y: number): Promise<void> {
    return this.#page.mouse(kind, x, y).catch(() => {});
  }
}
