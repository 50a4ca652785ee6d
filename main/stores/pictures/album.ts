import type { HiddenPage } from '../../../desktop/windows.ts';
import type { StoreShotsResult } from '../../../shared/bridge/areas/release/play-store.ts';

const thumbnailWidth = 24;
const sameBelow = 4;

export const pngAddress = (png: Uint8Array) => `data:image/png;base64,${Buffer.from(png).toString('base64')}`;

/** Pictures of screens that all look different. */
export class Album {
  readonly shots: StoreShotsResult['shots'] = [];
  readonly #thumbnails: Uint8Array[] = [];

  /** Whether the page's screen was new, and so kept. */
  async add(page: HiddenPage, path: string): Promise<boolean> {
    const { rgba } = await page.pixels({ width: thumbnailWidth });
    if (this.#thumbnails.some((earlier) => looksSame(earlier, rgba))) return false;
    const png = await page.capture();
    if (!png) return false;
    this.#thumbnails.push(rgba);
    this.shots.push({ path, dataUrl: pngAddress(png) });
    return true;
  }
}

const looksSame = (a: Uint8Array, b: Uint8Array) =>
  a.length === b.length &&
  a.reduce((sum, byte, index) => sum + Math.abs(byte - (b[index] ?? 0)), 0) < sameBelow * a.length;
