import { looksLikeP8 } from '../sign-token.ts';
import type { SiteDriver } from '../site-driver.ts';
import { AscBindError } from './bind-error.ts';
import { clickDownload, clickInDialog, onKeysPage } from './keys-page.ts';

const downloadLimitMs = 45_000;

/** The private half of the key of this name. Apple hands it out once. */
export function downloadAscApiKey(page: SiteDriver, name: string): Promise<string> {
  const end = page.now() + downloadLimitMs;
  return page.withDownload(async (download) => {
    const clicked = await page.until(onKeysPage(clickDownload, name), (answer) => answer !== 'wait', 10_000);
    if (clicked !== 'ok') throw new AscBindError('download_failed', 'asc.noDownloadButton');
    await page.pause(800);
    const confirm = onKeysPage(clickInDialog, 'download');
    await page.poll(
      async () => download.started || (await page.js(confirm)) === 'ok' || undefined,
      8000,
      700,
    );

    const p8 = await download.text(end - page.now()).catch(() => {
      throw page.window.closed
        ? new AscBindError('canceled', 'asc.bindClosed')
        : new AscBindError('download_failed', 'asc.downloadBroke');
    });
    if (p8 === undefined) throw new AscBindError('download_failed', 'asc.downloadSlow');
    if (!looksLikeP8(p8)) throw new AscBindError('download_failed', 'asc.downloadNoKey');
    return p8;
  });
}
