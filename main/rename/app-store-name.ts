import { appStoreCountries, askAppStore } from '../stores/apple/app-store-search.ts';

/** Whether an app other than our own, `ownId`, has this name in the App Store. */
export async function checkAppStoreName(
  name: string,
  ownId?: string,
  ask = fetch,
): Promise<'taken' | 'free' | 'unknown'> {
  const plain = (text: unknown) => String(text).trim().toLowerCase();
  let answered = false;
  for (const country of appStoreCountries) {
    const query = { entity: 'software', limit: '50', country, term: name };
    const apps = await askAppStore(query, ask).catch(() => undefined);
    if (!apps) continue;
    answered = true;
    if (apps.some((app) => plain(app.trackName) === plain(name) && String(app.trackId) !== ownId))
      return 'taken';
  }
  return answered ? 'free' : 'unknown';
}
