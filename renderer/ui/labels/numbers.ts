import { type Locale, localeTags } from '../../../shared/messages/languages.ts';
import { windowLocale } from '../language/locale.ts';

type Steps = readonly (readonly [size: number, suffix: string])[];

const steps: Record<Locale, Steps> = {
  zh: [
    [1e8, '亿'],
    [1e4, '万'],
  ],
  en: [
    [1e9, 'B'],
    [1e6, 'M'],
    [1e3, 'K'],
  ],
  id: [
    [1e9, ' M'],
    [1e6, ' jt'],
    [1e3, ' rb'],
  ],
};

/** A count at a glance: 1.2K, 123K, 1.2 万. Nothing to say for none. */
export function abbreviateCount(count: number | null | undefined, locale: Locale): string | null {
  if (!count) return null;
  const tag = localeTags[locale];
  const step = steps[locale].find(([size]) => count >= size);
  if (!step) return Math.round(count).toLocaleString(tag);
  const share = count / step[0];
  const number = share.toLocaleString(tag, { maximumFractionDigits: share < 10 ? 1 : 0 });
  return `${number}${locale === 'zh' ? ' ' : ''}${step[1]}`;
}

/** A count to compare with others: 12.35K, 1.23万, 10万. Finer than `abbreviateCount` on purpose. */
export function formatCompactNumber(count: number, locale: Locale = windowLocale()): string {
  const whole = Math.max(0, Math.round(count));
  const step = steps[locale].find(([size]) => whole >= size);
  if (!step) return locale === 'zh' ? whole.toLocaleString('en') : String(whole);
  const share = whole / step[0];
  const number = String(Number(share.toFixed(share < 100 ? 2 : 0)));
  return `${locale === 'id' ? number.replace('.', ',') : number}${step[1]}`;
}
