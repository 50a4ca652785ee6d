import { playCountryCodes } from '../../../../shared/records/publishing/store-choices.ts';
import { listed } from '../../../ui/labels/listed.ts';

const marketRegions = {
  sea: 'ID SG MY TH VN PH KH LA MM',
  eastAsia: 'HK TW MO JP KR CN MN',
  southAsia: 'IN PK BD LK NP MV',
  middleEast: 'AE SA QA KW BH OM IL JO LB IQ IR TR YE',
  centralAsia: 'KZ KG TJ TM UZ AM AZ GE',
  europe: `GB DE FR ES IT NL BE AT CH IE PT SE NO DK FI IS PL CZ SK HU RO BG GR CY MT HR SI RS BA MK AL EE LV LT
    LU LI MC SM VA GI MD UA BY RU`,
  northAmerica: 'US CA MX',
  latam: `BR AR CL CO PE EC BO PY UY VE SR GT HN SV NI CR PA CU DO HT JM TT BS BZ BM AG AW DM GD KN KY LC TC VG`,
  oceania: 'AU NZ FJ PG SB VU WS TO FM',
  africa: `ZA NG KE EG MA DZ TN LY GH ET TZ UG RW SN CI CM AO MZ ZM ZW BW NA MU SC CV GA CG CD BF BJ TG NE ML
    GN GW GM SL LR TD DJ ER SO SD KM`,
};

export interface MarketGroup {
  /** Its name is the text `markets.group.<key>`. */
  key: string;
  codes: string[];
}

function groupMarkets(): MarketGroup[] {
  const left = new Set(playCountryCodes);
  const groups = Object.entries(marketRegions).map(([key, codes]) => ({
    key,
    codes: codes.split(/\s+/).filter((code) => left.delete(code)),
  }));
  return left.size ? [...groups, { key: 'other', codes: [...left] }] : groups;
}

/** Every country of Google Play, once. */
export const marketGroups = groupMarkets();

export const seaQuickMarkets: readonly string[] = ['ID', 'SG', 'MY', 'TH', 'VN', 'PH', 'HK', 'TW'];

/** Where an app is tested until the person chooses otherwise. */
export const defaultTestMarkets: string[] = seaQuickMarkets.toSorted();

/** What else people type when they search for a country. */
export const marketAliases: Partial<Record<string, string>> = {
  ID: '印尼 indo',
  MY: '大马',
  US: 'USA 美国',
  GB: 'UK 英国',
  AU: '澳洲',
  KR: '韩国',
  JP: '日本',
  HK: '香港',
  TW: '台湾',
  SG: '新加坡',
  TH: '泰国',
  VN: '越南',
  PH: '菲律宾',
};

/** Windows, and a system without a font for them, draw two signs in place of one flag. */
function drawsFlags(): boolean {
  const pen = globalThis.document?.createElement('canvas').getContext('2d');
  const width = (text: string) => pen?.measureText(text).width ?? 0;
  return width('\u{1F1F8}\u{1F1EC}') < 0.9 * (width('\u{1F1F8}') + width('\u{1F1EC}'));
}

const flagEmojiSupported = !/\bwin/i.test(globalThis.navigator?.platform ?? '') && drawsFlags();

export const flagEmoji = (code: string): string =>
  flagEmojiSupported
    ? String.fromCodePoint(...[...code].map((letter) => 0x1f1a5 + letter.charCodeAt(0)))
    : '';

/** What is no country's code stands for itself. */
export function regionNamer(localeTag: string): (code: string) => string {
  const names = new Intl.DisplayNames([localeTag], { type: 'region' });
  return (code) => (/^[A-Z]{2}$/.test(code) ? (names.of(code) ?? code) : code);
}

export const regionNames = (codes: readonly string[], localeTag: string): string =>
  listed(codes.map(regionNamer(localeTag)));
