import { atMost } from '../cloud/transfer.ts';

const largestPicture = 1024 * 1024;

/** Pictures of Google accounts. */
const accountPictures = /^lh\d\.googleusercontent\.com$/;

function isAvatarAddress(address: string): boolean {
  const url = URL.parse(address);
  if (!url) return false;
  const local = url.protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(url.hostname);
  if (url.protocol !== 'https:' && !local) return false;
  return accountPictures.test(url.hostname) || url.pathname.includes('/storage/v1/object/public/avatars/');
}

export type FetchAvatar = (address: string | null | undefined) => Promise<string | null>;

/** Avatars as data addresses, each fetched once: the page itself loads nothing from the network. */
export function makeFetchAvatar(): FetchAvatar {
  const known = new Map<string, string>();
  return async (address) => {
    if (typeof address !== 'string' || !isAvatarAddress(address)) return null;
    const kept = known.get(address);
    if (kept) return kept;
    const picture = await fetchPicture(address).catch(() => null);
    if (picture) known.set(address, picture);
    return picture;
  };
}

async function fetchPicture(address: string): Promise<string | null> {
  const stop = new AbortController();
  const response = await fetch(address, {
    signal: AbortSignal.any([stop.signal, AbortSignal.timeout(8_000)]),
  });
  const type = response.headers.get('content-type') ?? '';
  if (!response.ok || !response.body || !type.startsWith('image/')) {
    stop.abort();
    return null;
  }
  const picture = await atMost(largestPicture, response).bytes();
  return `data:${type};base64,${Buffer.from(picture).toString('base64')}`;
}
