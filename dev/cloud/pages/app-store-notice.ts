import type { Call, Reply } from '../http/router.ts';
import { localeOf, showPage } from './frame.ts';
import { html } from './html.ts';

/** Shown in place of an app's page in App Store Connect: the real one has no such app. */
export function appStoreNotice(call: Call): Reply {
  const locale = localeOf(call);
  const title = 'App Store Connect';
  return showPage(call, locale, {
    title,
    head: { title, text: texts.unknown[locale] },
    about: html`<h1>${texts.standIn[locale]}</h1>`,
    side: html`<p class="note">${texts.goOn[locale]}</p>`,
  });
}

const texts = {
  standIn: { zh: '这不是真的商店', en: 'This is no real store', id: 'Ini bukan toko asli' },
  unknown: {
    zh: '这个 App 只在本地云里，苹果那边没有它。',
    en: "This app exists only in the local cloud. Apple doesn't know it.",
    id: 'Aplikasi ini hanya ada di cloud lokal. Apple tidak mengenalnya.',
  },
  goOn: {
    zh: '这里不用做任何事，回到澄舟继续即可。',
    en: 'There is nothing to do here. Go back to Tova and carry on.',
    id: 'Tidak ada yang perlu dilakukan di sini. Kembali ke Tova dan lanjutkan.',
  },
};
