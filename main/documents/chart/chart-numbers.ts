import type { ChartRequest } from './chart-request.ts';

/** The round number at which an axis that must show `value` ends. */
export function niceCeil(value: number): number {
  if (value <= 0) return 1;
  const power = 10 ** Math.floor(Math.log10(value));
  return power * ([1, 2, 2.5, 5].find((factor) => factor * power >= value) ?? 10);
}

export const formatChartNumber = (value: number): string =>
  Math.abs(value) >= 10000 ? `${Number((value / 10000).toFixed(1))}万` : String(Number(value.toFixed(2)));

/** Thousands stand a narrow space apart: a comma or a point there is misread in one language or another. */
const inFull = (value: number): string =>
  value.toLocaleString('en', { maximumFractionDigits: 2, useGrouping: 'min2' }).replaceAll(',', '\u202f');

/** Only a chart with Chinese words counts in 万. */
export function numberFormatOf({ title, labels, series }: ChartRequest): (value: number) => string {
  const words = [title, ...labels, ...series.map(({ name }) => name)].join('');
  return /\p{sc=Han}/u.test(words) ? formatChartNumber : inFull;
}
