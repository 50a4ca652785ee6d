import {
  ascSetupErrors,
  isPricingMissing,
  isVersionMissing,
} from '../../../release/app-store/app-store-problems.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import type { ReleaseT } from '../../pieces/release-words.ts';

type SetupError = ReturnType<typeof ascSetupErrors>[number];

const ascSetupErrorKeys = {
  pricing: 'iosr.err.ascPricing',
  paid: 'iosr.err.ascPaid',
  medical: 'iosr.err.ascMedical',
} as const;

/** Why a submission has failed, and what to set at Apple where that helps. `shared`: somebody else has to. */
export function submitErrorText(error: string | undefined, t: ReleaseT, shared: boolean): string {
  if (!error) return '';
  const setup = ascSetupErrors(error);
  const lines = [
    isPricingMissing(error) && t('iosr.err.ascPriceAuto'),
    setup.length > 0 && t(shared ? 'iosr.err.ascSetupShared' : 'iosr.err.ascSetup'),
    ...setup.map((one) => `· ${t(ascSetupErrorKeys[one])}`),
  ].filter(Boolean);
  if (lines.length > 0) return lines.join('\n');
  return isVersionMissing(error) ? t('iosr.err.noVersion') : error;
}

export function ascSetupPageLink(ascAppId: string | undefined, error: SetupError): string {
  const apps = `${outsideAddresses.appStoreConnect}/apps`;
  if (!ascAppId) return apps;
  return `${apps}/${encodeURIComponent(ascAppId)}/distribution/${error === 'medical' ? 'info' : 'pricing'}`;
}

/** For the holder of a hosted account, who alone can set these. */
export function holderMessage(
  setup: readonly SetupError[],
  ascAppId: string | undefined,
  t: ReleaseT,
): string {
  const items = setup.map((one) => `· ${t(ascSetupErrorKeys[one])} ${ascSetupPageLink(ascAppId, one)}`);
  return t('iosr.err.holderMsg', { items: items.join('\n') });
}
