import { lookup } from 'node:dns';
import { get as getPlain, type IncomingMessage } from 'node:http';
import { get as getSecure } from 'node:https';
import { BlockList, isIP, type LookupFunction } from 'node:net';
import { decodeHtml } from '../../../common/formats/html-text.ts';
import { Refusal, type Said } from '../http/router.ts';

const largestPage = 5 * 1024 * 1024;

/** Reads a page of the web as text. An address inside this computer's own network is refused unless allowed. */
export async function fetchPage(
  url: string,
  { allowPrivate = false } = {},
): Promise<{ title: string; content: string }> {
  let address = parseAddress(url);
  for (let redirects = 0; redirects <= 5; redirects += 1) {
    const response = await request(address, allowPrivate);
    const { statusCode = 0, headers } = response;
    if (statusCode >= 300 && statusCode < 400 && headers.location) {
      response.resume();
      address = parseAddress(new URL(headers.location, address).href);
      continue;
    }
    if (statusCode >= 400) {
      response.resume();
      throw new Refusal(424, texts.refused(statusCode));
    }
    const type = headers['content-type'] ?? 'text/html';
    if (!/text|json|xml|javascript/.test(type)) {
      response.destroy();
      throw new Refusal(424, texts.noText);
    }
    const text = await readText(response, /charset=([\w-]+)/i.exec(type)?.[1]);
    return /html/.test(type) ? readablePage(text) : { title: '', content: text };
  }
  throw new Refusal(424, texts.circle);
}

function parseAddress(url: string): URL {
  const address = URL.canParse(url) ? new URL(url) : null;
  if (!address || !/^https?:$/.test(address.protocol)) throw new Refusal(400, texts.address);
  return address;
}

function request(address: URL, allowPrivate: boolean): Promise<IncomingMessage> {
  const host = address.hostname.replace(/^\[|\]$/g, '');
  if (!allowPrivate && isIP(host) && isPrivate(host)) throw new Refusal(400, texts.private);
  const get = address.protocol === 'https:' ? getSecure : getPlain;
  return new Promise((resolve, reject) => {
    const headers = {
      'user-agent': 'Mozilla/5.0 (compatible; Tova)',
      accept: 'text/html, text/*, application/json',
    };
    const options = {
      headers,
      signal: AbortSignal.timeout(25_000),
      ...(!allowPrivate && { lookup: publicLookup }),
    };
    get(address, options, resolve).on('error', (error) =>
      reject(error instanceof Refusal ? error : new Refusal(424, texts.unreachable)),
    );
  });
}

/** Checks the very address that is then connected to, so that no name can point somewhere else in between. */
const publicLookup: LookupFunction = (host, options, done) => {
  lookup(host, { ...options, all: true }, (error, found) => {
    if (error) return done(error, '');
    const open = found.filter(({ address }) => !isPrivate(address));
    const [first] = open;
    if (!first) return done(new Refusal(400, texts.private), '');
    if (options.all) done(null, open);
    else done(null, first.address, first.family);
  });
};

const privateNetworks = new BlockList();
for (const [network, bits] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
  ['224.0.0.0', 3],
] as const) {
  privateNetworks.addSubnet(network, bits, 'ipv4');
}
for (const [network, bits] of [
  ['::', 127],
  ['fc00::', 7],
  ['fe80::', 10],
  ['ff00::', 8],
] as const) {
  privateNetworks.addSubnet(network, bits, 'ipv6');
}

/** Addresses of version 4 written as version 6 are seen through. */
const isPrivate = (address: string) => privateNetworks.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4');

async function readText(response: IncomingMessage, charset = 'utf-8'): Promise<string> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of response) {
    parts.push(part);
    size += part.length;
    if (size > largestPage) break;
  }
  try {
    return new TextDecoder(charset).decode(Buffer.concat(parts));
  } catch {
    return new TextDecoder().decode(Buffer.concat(parts));
  }
}

/** The title and the words of a page, without what only its browser needs. */
export function readablePage(html: string): { title: string; content: string } {
  const title = /<title[^>]*>([\s\S]*?)<\/title>/i.exec(html)?.[1] ?? '';
  const words = html
    .replace(/<!--[\s\S]*?-->/g, '')
    .replace(/<(script|style|noscript|template|svg|head)\b[\s\S]*?<\/\1\s*>/gi, '')
    .replace(/<li\b[^>]*>/gi, '\n- ')
    .replace(/<h([1-6])\b[^>]*>/gi, (_tag, level: string) => `\n\n${'#'.repeat(Number(level))} `)
    .replace(
      /<\/?(p|div|br|tr|section|article|header|footer|ul|ol|table|h[1-6]|pre|blockquote)\b[^>]*>/gi,
      '\n',
    )
    .replace(/<[^>]+>/g, '');
  const content = decodeHtml(words)
    .split('\n')
    .map((line) => line.replace(/\s+/g, ' ').trim())
    .join('\n')
    .replace(/\n{3,}/g, '\n\n');
  return { title: decodeHtml(title).replace(/\s+/g, ' ').trim(), content: content.trim() };
}

const texts = {
  address: {
    zh: '只能打开 http 或 https 网址',
    en: 'Only http and https addresses can be read',
    id: 'Hanya alamat http dan https yang bisa dibaca',
  },
  private: {
    zh: '不能打开本机或内网的地址',
    en: "Addresses inside this computer's own network can't be read",
    id: 'Alamat di dalam jaringan sendiri tidak bisa dibaca',
  },
  unreachable: {
    zh: '这个网页打不开',
    en: "This page can't be reached",
    id: 'Halaman ini tidak dapat dibuka',
  },
  noText: {
    zh: '这个地址不是网页，没有可读的文字',
    en: 'This address holds no text to read',
    id: 'Alamat ini tidak berisi teks',
  },
  circle: {
    zh: '这个网页一直在跳转',
    en: 'This page only leads on to other pages',
    id: 'Halaman ini terus mengalihkan',
  },
  refused: (status: number): Said => ({
    zh: `网页没有打开（状态 ${status}）`,
    en: `The page answered with status ${status}`,
    id: `Halaman menjawab dengan status ${status}`,
  }),
};
