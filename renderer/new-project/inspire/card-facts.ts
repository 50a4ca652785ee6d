import type { InspirationCard } from '../../../shared/bridge/areas/cloud.ts';
import { type Locale, localeTags } from '../../../shared/messages/languages.ts';
import type { MessageCatalogue, Translate } from '../../../shared/messages/translate.ts';
import type { inspireMessages } from '../../messages/inspire/inspire-messages.ts';
import { abbreviateCount } from '../../ui/labels/numbers.ts';

type Key = typeof inspireMessages extends MessageCatalogue<infer Known> ? Known : never;
type Words = Translate<Key>;

/** The countries whose stores the search looks into. */
const inspireCountryKeys: Record<string, Key> = {
  us: 'inspire.countryUs',
  cn: 'inspire.countryCn',
  hk: 'inspire.countryHk',
  tw: 'inspire.countryTw',
  jp: 'inspire.countryJp',
  kr: 'inspire.countryKr',
  sg: 'inspire.countrySg',
  id: 'inspire.countryId',
  in: 'inspire.countryIn',
  gb: 'inspire.countryGb',
  de: 'inspire.countryDe',
  br: 'inspire.countryBr',
};
const appStoreBadgeMax = 12;
/** Mainland China has no Google Play. */
const playBadgeMax = 11;

type StoreName = 'App Store' | 'Google Play';

export interface RegionBadge {
  text: string;
  title?: string;
  /** An App Store listing that mainland China doesn't get. */
  warning?: boolean;
}

export function regionBadges(t: Words, regions: readonly string[]): RegionBadge[] {
  const codesOf = (prefix: string) =>
    regions.filter((region) => region.startsWith(prefix)).map((region) => region.slice(prefix.length));
  const badge = (store: StoreName, codes: string[], total: number) => ({
    text: storeBadgeText(t, store, codes, total),
    title: t('inspire.storeListed', { store, list: countryList(t, codes) }),
  });
  const [apple, play] = [codesOf('appstore-'), codesOf('play-')];
  const badges: RegionBadge[] = [];
  if (apple.length > 0)
    badges.push({ ...badge('App Store', apple, appStoreBadgeMax), warning: !apple.includes('cn') });
  if (play.length > 0) badges.push(badge('Google Play', play, playBadgeMax));
  else if (regions.includes('play')) badges.push({ text: t('inspire.playUs') });
  return badges;
}

function storeBadgeText(t: Words, store: StoreName, codes: readonly string[], total: number): string {
  if (codes.length >= total) return t('inspire.storeAll', { store, total });
  if (codes.length < total / 2) return t('inspire.storeOnly', { store, list: countryList(t, codes) });
  const missing = Object.keys(inspireCountryKeys).filter(
    (code) => !codes.includes(code) && (store === 'App Store' || code !== 'cn'),
  );
  return t('inspire.storeSome', { store, have: codes.length, total, missing: countryList(t, missing) });
}

function countryLabel(t: Words, code: string): string {
  const key = inspireCountryKeys[code];
  return key ? t(key) : code.toUpperCase();
}

const countryList = (t: Words, codes: readonly string[]) =>
  codes.map((code) => countryLabel(t, code)).join(t('inspire.listSep'));

/** Rating and reach; the mentions only where no store tells either. Empty when nothing is known. */
export function popularity(t: Words, locale: Locale, card: Partial<InspirationCard>): string {
  const { rating, installs, mentions } = card;
  const ratings = abbreviateCount(card.rating_count, locale);
  const oneDecimal = { minimumFractionDigits: 1, maximumFractionDigits: 1 };
  const parts = [
    rating && `${rating.toLocaleString(localeTags[locale], oneDecimal)} ★`,
    ratings && t('inspire.ratings', { n: ratings }),
    installs && t('inspire.installs', { n: shortInstalls(installs, locale) }),
  ].filter(Boolean);
  return parts.length === 0 && mentions ? t('inspire.mentions', { n: mentions }) : parts.join(' · ');
}

/** "500,000+" is shortened; "5M+" is short already, and its digits alone would be five. */
function shortInstalls(installs: string, locale: Locale): string {
  const count =
    /^[\d\s,.]+\+?$/.test(installs) && abbreviateCount(Number(installs.replace(/\D/g, '')), locale);
  return count ? `${count}${installs.endsWith('+') ? '+' : ''}` : installs;
}
