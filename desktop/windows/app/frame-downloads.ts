import type { BrowserSession } from '../../browser-link.ts';
import type { FrameDownload } from '../../windows.ts';
import type { Settings } from '../display.ts';
import { type Download, keepForUser } from '../pages/downloads.ts';
import type { Frames } from '../pages/frames.ts';

/** For one click or key of the person: a page that saves without end would fill the disk. */
const filesAtOnce = 100;

/** Keeps what the person saves from the pages in frames, and tells of it as it has arrived. */
export function keepFrameDownloads(
  frames: Frames,
  settings: Settings,
  onEnd: (download: FrameDownload) => void,
): { acted(frame: BrowserSession): void; take(download: Download): void } {
  const filesLeft = new WeakMap<BrowserSession, number>();
  return {
    acted: (frame) => void filesLeft.set(frame, filesAtOnce),
    async take(download) {
      // Many a page saves through a hidden frame of its own, where nobody clicks.
      const around = frames.within(download.frameId);
      const clicked = around.map(({ world }) => world?.session).find((one) => one && filesLeft.get(one));
      const left = clicked && filesLeft.get(clicked);
      if (around.length > 0 && !left) return download.cancel();
      if (left) filesLeft.set(clicked, left - 1);
      const path = await keepForUser(download, settings);
      const shown = around.at(-1);
      if (shown) onEnd({ url: shown.url, name: download.name, path });
    },
  };
}
