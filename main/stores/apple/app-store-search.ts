import { isJsonObject, type JsonObject } from '../../../shared/as-object.ts';
import { serviceHosts } from '../../settings/service-hosts.ts';

/** An app may be on sale in some countries only. */
export const appStoreCountries = ['us', 'id', 'cn'];

/** What the App Store lists for everybody; undefined when it gives no answer. */
export async function askAppStore(
  query: Record<string, string>,
  ask = fetch,
): Promise<JsonObject[] | undefined> {
  const answer = await ask(`${serviceHosts.appStoreSearch}/search?${new URLSearchParams(query)}`, {
    signal: AbortSignal.timeout(8_000),
  });
  const found: unknown = answer.ok ? await answer.json() : undefined;
  return isJsonObject(found) && Array.isArray(found.results) ? found.results.filter(isJsonObject) : undefined;
}
