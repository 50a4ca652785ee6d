import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { Refusal, type Said } from './router.ts';

/** Every user of this computer can reach the port, so all of the cloud lies below a path that nobody can guess. */
export const secretAddress = (port: number): string =>
  `http://127.0.0.1:${port}/${randomBytes(24).toString('base64url')}`;

/**
 * What a request asks for below the cloud's address. Refuses whoever doesn't know the address, and pages of other
 * sites, which must neither reach the cloud under a name of their own nor send it anything.
 */
export function admit(request: IncomingMessage, address: string): URL {
  const { host = '', origin } = request.headers;
  const local = /^(127\.0\.0\.1|localhost)(:\d+)?$/.test(host);
  const foreign = origin && request.method !== 'GET' && origin !== `http://${host}`;
  const [, home = '', rest = ''] = /^(\/[\w-]+)([/?].*)?$/.exec(request.url ?? '') ?? [];
  if (!local || foreign || !isSame(home, new URL(address).pathname)) throw new Refusal(403, stranger);
  return new URL(`http://cloud${rest}`);
}

const isSame = (given: string, secret: string) =>
  given.length === secret.length && timingSafeEqual(Buffer.from(given), Buffer.from(secret));

const stranger: Said = {
  zh: '本机云端只回应启动它的澄舟。请从澄舟重新打开这个页面',
  en: 'The local cloud only answers the Tova that started it. Open this page from Tova again',
  id: 'Cloud lokal hanya menjawab Tova yang menjalankannya. Buka lagi halaman ini dari Tova',
};
