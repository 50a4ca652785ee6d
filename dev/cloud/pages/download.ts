import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { feedFileOf, parseOffer } from '../../../desktop/updates/feed.ts';
import { type Call, notFound, type Reply, type Said } from '../http/router.ts';
import { localeOf, showPage } from './frame.ts';
import { html } from './html.ts';

/** Every system but macOS is sent to the page `win`. */
const systemsOfPage = new Map([
  ['mac', /^darwin-arm64$/],
  ['mac-intel', /^darwin-x64$/],
  ['win', /^(win32|linux)-/],
]);

/** The newest archives in `folder`, for whoever has to update by hand. */
export async function downloadPage(call: Call, folder: string): Promise<Reply> {
  const wanted = systemsOfPage.get(call.params.system ?? '');
  if (!wanted) throw notFound();
  const systems = (await readdir(folder).catch(() => [])).filter((system) => wanted.test(system));
  const rows = (await Promise.all(systems.map((system) => rowOf(folder, system)))).flat();
  const locale = localeOf(call);
  return showPage(call, locale, {
    title: texts.title[locale],
    head: { title: texts.title[locale], text: texts.how[locale] },
    about: html`<h1>${texts.hero[locale]}</h1><p>${texts.honest[locale]}</p>`,
    side: html`<ul class="ledger">${rows.length > 0 ? rows : html`<li><small>${texts.none[locale]}</small></li>`}</ul>`,
  });
}

async function rowOf(folder: string, system: string) {
  const feed = join(folder, system, feedFileOf(system.split('-')[0]));
  const text = await readFile(feed, 'utf8').catch(() => undefined);
  if (text === undefined) return [];
  const { version, file, size } = parseOffer(text);
  const facts = `${system} · ${Math.ceil(size / 2 ** 20)} MB`;
  return [
    html`<li><span>${version}<small>${facts}</small></span><a href="updates/${system}/${file}">${file}</a></li>`,
  ];
}

const texts = {
  title: { zh: '下载', en: 'Download', id: 'Unduh' },
  hero: { zh: '最新版的澄舟。', en: 'The newest Tova.', id: 'Tova terbaru.' },
  how: {
    zh: '解压后替换旧的文件夹。你的产品不受影响。',
    en: 'Unpack it in place of the old folder. Your products stay as they are.',
    id: 'Ekstrak untuk menggantikan folder lama. Produkmu tidak berubah.',
  },
  honest: {
    zh: '这里只有在这台电脑上打出来的版本。',
    en: 'Only versions that were packaged on this computer are here.',
    id: 'Di sini hanya ada versi yang dikemas di komputer ini.',
  },
  none: { zh: '还没有可下载的版本。', en: 'Nothing to download yet.', id: 'Belum ada yang bisa diunduh.' },
} satisfies Record<string, Said>;
