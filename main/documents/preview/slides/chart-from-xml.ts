import { elements, first, numberAttribute, textOf } from '../../../../common/formats/xml-scan.ts';
import type { ChartRequest } from '../../chart/chart-request.ts';

const types = [
  ['pie', /<c:(pie|doughnut)Chart>/],
  ['line', /<c:lineChart>/],
  ['bar', /<c:barChart>/],
] as const;

function pointsOf(series: string, name: string) {
  return elements(first(series, name), 'c:pt')
    .map((point) => ({ place: numberAttribute(point, 'c:pt', 'idx') ?? 0, text: textOf(point, 'c:v') }))
    .sort((a, b) => a.place - b.place);
}

/** Nothing for the kinds of chart that we can't draw. */
export function chartFromXml(chartXml: string): ChartRequest | undefined {
  const type = types.find(([, pattern]) => pattern.test(chartXml))?.[0];
  const all = elements(chartXml, 'c:ser');
  if (!type || !all[0]) return undefined;
  const labels = pointsOf(all[0], 'c:cat');
  const series = all.map((xml, index) => {
    // An empty cell has no point; the values behind it must stay with their labels.
    const values = new Map(pointsOf(xml, 'c:val').map(({ place, text }) => [place, Number(text) || 0]));
    return {
      name: pointsOf(xml, 'c:tx')[0]?.text || `系列 ${index + 1}`,
      values: labels.length > 0 ? labels.map(({ place }) => values.get(place) ?? 0) : [...values.values()],
    };
  });
  const title = textOf(first(chartXml, 'c:title'), 'a:t') || undefined;
  return { type, title, labels: labels.map(({ text }) => text), series };
}
