import type { IncomingMessage, ServerResponse } from 'node:http';
import { localeTags } from '../../../shared/messages/languages.ts';
import { acceptedLanguage, type Spoken } from '../http/language.ts';
import { Reply, type Said } from '../http/router.ts';
import { html } from '../pages/html.ts';

type Notice = keyof typeof notices;

/** A page in one piece: visitors of a site must not learn the cloud's address, where the other pages' looks lie. */
export function noticePage(notice: Notice, locale: Spoken, detail = ''): Reply {
  const page = html`<!doctype html>
<html lang="${localeTags[locale]}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${notices[notice][locale]}</title>
<style>
  :root { color-scheme: light dark; font: 15px/1.6 system-ui, sans-serif }
  body { max-width: 56rem; margin: 12vh auto; padding: 0 1.5rem }
  h1 { font-size: 1.4rem; font-weight: 600; margin: 0 }
  p { opacity: .7 }
  pre { font-size: 13px; white-space: pre-wrap; overflow-wrap: anywhere; border-top: 1px solid #8884; padding-top: 1rem }
</style>
<h1>${notices[notice][locale]}</h1>
<p>${onlyHere[locale]}</p>
${detail && html`<pre>${detail}</pre>`}
</html>`;
  return new Reply(notice === 'down' ? 502 : 200, { 'content-type': 'text/html; charset=utf-8' }, page.text);
}

export function sendNotice(
  request: IncomingMessage,
  response: ServerResponse,
  notice: Notice,
  detail?: string,
): void {
  const locale = acceptedLanguage(request.headers['accept-language']);
  const { status, headers, body } = noticePage(notice, locale, detail);
  response.writeHead(status, headers).end(body);
}

const onlyHere: Said = {
  zh: '这是本机云端：它和上线到这里的网站都只在这台电脑上运行。',
  en: 'This is the local cloud: it and the sites published to it run on this computer only.',
  id: 'Ini cloud lokal: cloud ini dan situs yang ditayangkan di sini hanya berjalan di komputer ini.',
};

const notices = {
  log: { zh: '构建日志', en: 'Build log', id: 'Log build' },
  unbuilt: {
    zh: '代码已收到，但本机云端没有构建它',
    en: 'The code has arrived, but the local cloud has not built it',
    id: 'Kodenya sudah sampai, tetapi cloud lokal tidak membangunnya',
  },
  down: {
    zh: '网站没有响应。刷新试试，或者重新上线',
    en: "The site doesn't answer. Reload the page, or publish it again",
    id: 'Situs tidak menjawab. Muat ulang halaman, atau tayangkan lagi',
  },
} satisfies Record<string, Said>;
