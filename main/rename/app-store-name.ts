import { isJsonObject } from '../../shared/as-object.ts';
import { serviceHosts } from '../settings/service-hosts.ts';

const countries = ['us', 'id', 'cn'];

/** Whether an app other than our own, `ownId`, has this name in the App Store. */
export async function checkAppStoreName(
  name: string,
  ownId?: string,
  ask = fetch,
): Promise<'taken' | 'free' | 'unknown'> {
  const plain = (text: unknown) => String(text).trim().toLowerCase();
  let answered = false;
  for (const country of countries) {
    const apps = await search(name, country, ask).catch(() => undefined);
    if (!apps) continue;
    answered = true;
    if (apps.some((app) => plain(app.trackName) === plain(name) && String(app.trackId) !== ownId))
      return 'taken';
  }
  return answered ? 'free' : 'unknown';
}

async function search(name: string, country: string, ask: typeof fetch) {
  const query = `entity=software&limit=50&country=${country}&term=${encodeURIComponent(name)}`;
  const answer = await ask(`${serviceHosts.appStoreSearch}/search?${query}`, {
    signal: AbortSignal.timeout(8_000),
  });
  const found: unknown = answer.ok ? await answer.json() : undefined;
  return isJsonObject(found) && Array.isArray(found.results) ? found.results.filter(isJsonObject) : undefined;
}
