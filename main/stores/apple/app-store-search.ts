import { isJsonObject, type JsonObject } from '../../../shared/as-object.ts';
import { serviceHosts } from '../../settings/service-hosts.ts';

/** An app may be on sale in some countries only. */
export const appStoreCountries = ['us', 'id', 'cn'];

/** What the App Store lists for everybody; undefined when it gives no answer. */
export async function askAppStore(
  question: 'search' | 'lookup',
  query: Record<string, string>,
  ask = fetch,
): Promise<JsonObject[] | undefined> {
  const answer = await ask(`${serviceHosts.appStoreSearch}/${question}?${new URLSearchParams(query)}`, {
    signal: AbortSignal.timeout(8_000),
  });
  const found: unknown = answer.ok ? await answer.json() : undefined;
  return isJsonObject(found) && Array.isArray(found.results) ? found.results.filter(isJsonObject) : undefined;
}

/** The Bundle ID of an app that people can get, found by that or by its number; none when that can't be told. */
export async function liveBundleId(app: { id: string } | { bundleId: string }): Promise<string | undefined> {
  const lists = await Promise.all(
    appStoreCountries.map((country) =>
      askAppStore('lookup', { ...app, country }).catch((error: unknown) =>
        console.warn('[stores] The App Store gives no answer:', error),
      ),
    ),
  );
  const ids = lists.flatMap((apps) => apps ?? []).map(({ bundleId }) => bundleId);
  return ids.find((id) => typeof id === 'string');
}
