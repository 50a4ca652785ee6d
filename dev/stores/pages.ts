import { localeTags } from '../../shared/messages/languages.ts';
import type { Spoken } from '../cloud/http/language.ts';
import { Reply, type Said } from '../cloud/http/router.ts';
import { html, type Markup } from '../cloud/pages/html.ts';

export type Values = Record<string, string>;

/** `name` is the mark by which the store scripts know a stand-in, and which of its pages this is. */
export function page(name: string, locale: Spoken, title: string, content: Markup): Reply {
  const body = html`<!doctype html>
<html lang="${localeTags[locale]}" data-tova-stand-in="${name}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${texts.standIn[locale]} · ${title}</title>
<style>
  :root { color-scheme: light dark; font: 15px/1.6 system-ui, sans-serif }
  body { max-width: 36rem; margin: 3rem auto; padding: 0 1.5rem }
  aside { padding: 0.75rem 1rem; border-radius: 8px; background: light-dark(#fdf1cf, #4a3b10) }
  aside b, label { display: block }
  label { margin-bottom: 0.75rem }
  textarea, button { box-sizing: border-box; padding: 0.4rem 0.9rem; font: inherit }
  textarea { width: 100%; field-sizing: content; resize: none }
  [role=alert] { color: light-dark(#b3261e, #f2b8b5) }
</style>
<aside><b>${texts.standIn[locale]}</b>${texts.nothingReal[locale]}</aside>
<h1>${title}</h1>
${content}
</html>`;
  return new Reply(200, { 'content-type': 'text/html; charset=utf-8' }, body.text);
}

/** The parser drops the first line break of a text area, so there is always one to drop. */
const form = (locale: Spoken, fields: readonly string[], values: Values, required = false) =>
  html`<form method="post">${fields.map(
    (field) =>
      html`<label>${field}<textarea name="${field}"${required && html` required`}>\n${values[field]}</textarea></label>`,
  )}<button>${texts.save[locale]}</button></form>`;

/** It asks for no password: nobody shall type a real one here. */
export const signInPage = (locale: Spoken, action: string) =>
  page(
    'sign-in',
    locale,
    texts.signIn[locale],
    html`<p>${texts.noPassword[locale]}</p>
<form method="post" action="${action}"><button>${texts.signIn[locale]}</button></form>`,
  );

export const appListPage = (locale: Spoken, names: string[]) =>
  page(
    'app-list',
    locale,
    texts.apps[locale],
    html`<p>${texts.signedIn[locale]}</p><ul>${names.map((name) => html`<li>${name}</li>`)}</ul>`,
  );

export const newAppPage = (locale: Spoken, fields: readonly string[], values: Values = {}, taken?: string) =>
  page(
    'new-app',
    locale,
    texts.newApp[locale],
    html`${taken && html`<p role="alert">${taken} ${texts.taken[locale]}</p>`}${form(locale, fields, values, true)}`,
  );

export const appPage = (locale: Spoken, name: string, id: string) =>
  page('app', locale, name, html`<p>ID <output>${id}</output></p>`);

export const formPage = (locale: Spoken, title: string, fields: readonly string[], saved?: Values) =>
  page(
    saved ? 'saved' : 'form',
    locale,
    title,
    html`${saved && html`<p role="status">${texts.saved[locale]}</p>`}${form(locale, fields, saved ?? {})}`,
  );

const texts = {
  standIn: { zh: '模拟商店', en: 'Stand-in store', id: 'Toko tiruan' },
  nothingReal: {
    zh: '不管地址栏写着什么，这个页面都来自你自己的电脑。这里的任何东西都不会交给 Google Play 或 App Store，你的 App 也不在那里。',
    en: "Whatever the address bar says, this page comes from your own computer. Nothing here reaches Google Play or the App Store, and your app isn't in either.",
    id: 'Apa pun yang tertulis di bilah alamat, halaman ini berasal dari komputermu sendiri. Tidak ada yang sampai ke Google Play atau App Store, dan app kamu tidak ada di sana.',
  },
  signIn: { zh: '登录', en: 'Sign in', id: 'Masuk' },
  noPassword: {
    zh: '这里不需要账号和密码，点一下就行。',
    en: 'No account or password is needed here. One click will do.',
    id: 'Di sini tidak perlu akun atau kata sandi. Cukup sekali klik.',
  },
  signedIn: {
    zh: '已经登录。如果澄舟在等你登录，关掉这个窗口就行。',
    en: 'You are signed in. If Tova is waiting for that, just close this window.',
    id: 'Kamu sudah masuk. Jika Tova sedang menunggu, tutup saja jendela ini.',
  },
  apps: { zh: '所有应用', en: 'All apps', id: 'Semua aplikasi' },
  newApp: { zh: '创建应用', en: 'Create app', id: 'Buat aplikasi' },
  taken: { zh: '已被使用', en: 'is already in use', id: 'sudah dipakai' },
  save: { zh: '保存', en: 'Save', id: 'Simpan' },
  saved: { zh: '已保存', en: 'Saved', id: 'Tersimpan' },
} satisfies Record<string, Said>;
