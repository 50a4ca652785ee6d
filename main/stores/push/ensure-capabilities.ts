/*
 * Compares what the app's `app.json` asks for with what the cloud finds missing at Apple, and has
 * the difference turned on in the portal. The list narrows on the way: entitlements set to true,
 * then the types the cloud calls missing, then one visit to the portal for those. A check that
 * fails is logged and ends the work quietly, while a canceled or failed visit throws a
 * `PublishError`, which stops the build.
 */
import { fieldOf } from '../../../shared/as-object.ts';
import { portalCapabilities } from '../../../shared/records/publishing/portal-capabilities.ts';
import type { CapabilityCheck } from '../../cloud/endpoints/stores.ts';
import { messageOf } from '../../operations/errors.ts';
import { readAppJson } from '../../projects/records/app-json.ts';
import { PublishError } from '../../publishing/errors.ts';
import type { Sites } from '../apple/sites.ts';
import { pushText } from './messages/push-messages.ts';
import { enablePortalCapabilities } from './portal/enable-capabilities.ts';

export interface CapabilityNeeds {
  appDir: string;
  bundleId?: string;
  check(bundleId: string, types: string[]): Promise<CapabilityCheck>;
  log(line: string): void;
  sites: Sites;
}

/** Has Apple allow what the app's entitlements ask for. A cloud that can't be asked stops no build. */
export async function ensureCapabilities({ appDir, bundleId, check, log, sites }: CapabilityNeeds) {
  const entitlements = fieldOf(fieldOf((await readAppJson(appDir))?.expo, 'ios'), 'entitlements');
  // Only a literal `true` counts, so an entitlement given as text or a list asks for nothing here.
  const wanted = portalCapabilities
    .filter(({ entitlement }) => fieldOf(entitlements, entitlement) === true)
    .map(({ type }) => type);
  if (wanted.length === 0 || !bundleId) return;
  const answer = await check(bundleId, wanted).catch((error: unknown) => {
    log(pushText('caps.unchecked', { message: messageOf(error) }));
  });
  // After a failed check `answer` is undefined and the function ends here too. A window needs all
  // three: `manual`, something missing, and the portal's row id.
  if (answer?.status !== 'manual' || !answer.missing?.length || !answer.bundleRowId) return;

  const { missing, bundleRowId, teamId = null } = answer;
  const labels = missing.map(({ label }) => label).join(pushText('betweenQuotes'));
  const types = missing.map(({ type }) => type);
  const outcome = await enablePortalCapabilities(sites, { teamId, bundleRowId, types, labels });
  if ('canceled' in outcome) throw new PublishError('pubc.capsCanceled', { caps: labels });
  if ('error' in outcome)
    throw new PublishError('pubc.capsFailed', { caps: labels, why: outcome.error, bundle: bundleId });
  log(pushText('caps.enabled', { labels }));
}
