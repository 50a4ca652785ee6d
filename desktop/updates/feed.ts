import { type Update, UpdateError } from '../updates.ts';

const patienceMs = 15_000;

export async function readOffer(feed: string, platform: NodeJS.Platform): Promise<Update> {
  const address = addressIn(feed, feedFileOf(platform));
  const options = { cache: 'no-store', signal: AbortSignal.timeout(patienceMs) } as const;
  const answer = await fetch(address, options).catch(failNetwork);
  if (!answer.ok) throw new UpdateError('server', `The update feed answered ${answer.status}`);
  return parseOffer(await answer.text().catch(failNetwork));
}

function failNetwork(cause: Error): never {
  throw new UpdateError('network', cause.message, { cause });
}

export const feedFileOf = (platform?: string) => (platform === 'darwin' ? 'latest-mac.yml' : 'latest.yml');

export const addressIn = (feed: string, file: string) => `${feed.replace(/\/+$/, '')}/${file}`;

/** Lines of a name, a colon and a value, which may stand in quotes. */
export function parseOffer(text: string): Update {
  const values = new Map(
    [...text.matchAll(/^(\w+):[ \t]*(.*?)\s*$/gm)].map(([, name, value = '']) => [name, unquoted(value)]),
  );
  const [version, file, sha512] = ['version', 'file', 'sha512'].map((name) => values.get(name));
  const size = Number(values.get('size'));
  if (!version || !file || !sha512 || !Number.isSafeInteger(size) || size <= 0) {
    throw new UpdateError('server', 'The update feed is incomplete');
  }
  // The name becomes part of an address and of a path.
  if (!/^\w[\w.+-]*$/.test(file))
    throw new UpdateError('server', `The update feed names an impossible file: ${file}`);
  return { version, file, size, sha512, notes: values.get('notes') || undefined };
}

function unquoted(value: string): string {
  if (/^'.*'$/.test(value)) return value.slice(1, -1).replaceAll("''", "'");
  if (!/^".*"$/.test(value)) return value;
  try {
    return String(JSON.parse(value));
  } catch {
    return value.slice(1, -1);
  }
}
