import { looksLikeP8 } from '../sign-token.ts';
import type { SiteDriver } from '../site-driver.ts';
import { AscBindError, pageChanged } from './bind-error.ts';
import * as steps from './keys-page.ts';
import {
  ascButtonTexts,
  clickDownload,
  clickInDialog,
  type KeyDialog,
  type KeysTable,
  onKeysPage,
} from './keys-page.ts';

const mostKeys = 50;

export function ascKeyName(date: Date): string {
  const twoDigits = (...parts: number[]) => parts.map((part) => String(part).padStart(2, '0')).join('');
  const day = twoDigits(date.getFullYear(), date.getMonth() + 1, date.getDate());
  return `澄舟 ${day}-${twoDigits(date.getHours(), date.getMinutes(), date.getSeconds())}`;
}

/** Makes a key with Admin access on the page of API keys, which is open. */
export async function createAscApiKey(page: SiteDriver, name: string) {
  await openDialog(page);
  await fillDialog(page, name);
  await page.js(onKeysPage(steps.clickInDialog, 'generate'));

  const findKey = async () => {
    const { rows, issuers } = await readTable(page);
    const keyId = keyIdIn(rows, name);
    return keyId ? { keyId, issuerId: issuers[0]?.toLowerCase() } : undefined;
  };
  const { keyId, issuerId } = (await page.poll(findKey, 30_000, 1000)) ?? {};
  if (!keyId) {
    const errors = (await readDialog(page))?.errors.join(';');
    throw errors ? pageChanged('asc.keyRefused', { errors }) : pageChanged('asc.noNewKey');
  }
  if (!issuerId) throw pageChanged('asc.noIssuer');
  return { keyId, issuerId };
}

export const listsKey = async (page: SiteDriver, keyId: string): Promise<boolean> =>
  (await readTable(page)).rows.flat().some((cell) => cell.startsWith(keyId));

async function openDialog(page: SiteDriver): Promise<void> {
  if ((await readTable(page)).rows.length >= mostKeys) throw new AscBindError('key_limit', 'asc.fiftyKeys');
  const clicked = await page.js(onKeysPage(steps.clickAdd));
  if (clicked === 'disabled') throw new AscBindError('key_limit', 'asc.noMoreKeys');
  if (clicked !== 'ok') throw pageChanged('asc.noAddButton');
}

async function fillDialog(page: SiteDriver, name: string): Promise<void> {
  const isDone = (answer: string) => answer === 'ok';
  if (!isDone(await page.until(onKeysPage(steps.enterName, name), isDone, 10_000)))
    throw pageChanged('asc.noDialog');
  await page.pause(600);
  if (!isDone(await page.until(onKeysPage(steps.chooseRole, ascButtonTexts.admin), isDone, 5000)))
    throw pageChanged('asc.noRoles');
  await page.pause(500);
  const dialog = await readDialog(page);
  if (!dialog || !ascButtonTexts.admin.includes(dialog.role)) throw pageChanged('asc.roleNotSet');
  if (dialog.name !== name || !dialog.canGenerate) throw pageChanged('asc.nameNotSet');
}

function keyIdIn(rows: string[][], name: string): string | undefined {
  const cells = rows.find(([first]) => first === name)?.slice(1) ?? [];
  return cells.map((cell) => /^[A-Z0-9]{10}\b/.exec(cell)?.[0]).find(Boolean);
}

async function readTable(page: SiteDriver): Promise<KeysTable> {
  const answer = await page.js(onKeysPage(steps.readTable));
  return answer.startsWith('{') ? JSON.parse(answer) : { rows: [], issuers: [] };
}

async function readDialog(page: SiteDriver): Promise<KeyDialog | undefined> {
  const answer = await page.js(onKeysPage(steps.readDialog));
  return answer.startsWith('{') ? JSON.parse(answer) : undefined;
}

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
