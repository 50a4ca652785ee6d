import type { Protocol } from 'devtools-protocol';
import { escapeXml } from '../../../common/formats/xml-text.ts';
import type { BrowserSession } from '../../browser-link.ts';

type Paused = Protocol.Fetch.RequestPausedEvent;

/** The pages that `answerFramed` is for. */
export const framedAnswers = ['localhost', '*.localhost', '127.0.0.1'].map((host) => ({
  urlPattern: `http://${host}:*`,
  resourceType: 'Document' as const,
  requestStage: 'Response' as const,
}));

const ban = /(^|[;,])\s*frame-ancestors\b[^;,]*/gi;
/** The browser has undone these by the time it hands over the body. */
const transport = /^(content-encoding|content-length|transfer-encoding)$/i;

/** Shows a page in its frame also if it forbids all frames, as a website that is to go live well may. */
export async function answerFramed(session: BrowserSession, paused: Paused): Promise<void> {
  const { requestId, responseStatusCode: status = 0, responseHeaders = [] } = paused;
  const headers = responseHeaders
    .filter(({ name }) => !/^x-frame-options$/i.test(name))
    .map(({ name, value }) => ({
      name,
      value: /^content-security-policy$/i.test(name) ? value.replace(ban, '$1') : value,
    }));
  const isBanned = JSON.stringify(headers) !== JSON.stringify(responseHeaders);
  const isRedirect = status >= 300 && status < 400;
  // The browser has judged the headers before `continueResponse` could change them, so the whole page is answered anew.
  const page =
    isBanned && !isRedirect
      ? await session.send('Fetch.getResponseBody', { requestId }).catch(() => undefined)
      : undefined;
  if (!page) return void (await session.send('Fetch.continueResponse', { requestId }));
  await session.send('Fetch.fulfillRequest', {
    requestId,
    responseCode: status,
    responseHeaders: headers.filter(({ name }) => !transport.test(name)),
    body: page.base64Encoded ? page.body : Buffer.from(page.body).toString('base64'),
  });
}

/** Stands in an empty frame for what this can't show. A click opens it outside. */
export async function answerWithLink(
  session: BrowserSession,
  { requestId }: Paused,
  to: string,
): Promise<void> {
  const link = `<a target="_blank" href="${escapeXml(to)}">${escapeXml(to)}</a>`;
  await session.send('Fetch.fulfillRequest', {
    requestId,
    responseCode: 200,
    responseHeaders: [{ name: 'Content-Type', value: 'text/html; charset=utf-8' }],
    body: Buffer.from(
      `<!doctype html><body style="font: 14px system-ui; overflow-wrap: anywhere; background: white">${link}`,
    ).toString('base64'),
  });
}
