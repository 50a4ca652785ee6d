import { axisChart } from './axis-chart.ts';
import type { ChartRequest } from './chart-request.ts';
import { chartColour, chartFontStack } from './chart-style.ts';
import { pieChart } from './pie-chart.ts';
import { element, text } from './svg.ts';

export const chartSize = { width: 800, height: 450 };

export function renderChartSvg(
  chart: ChartRequest,
  width = chartSize.width,
  height = chartSize.height,
): string {
  const { title, type, labels, series } = chart;
  const content = [
    element('rect', { width, height, fill: '#fff' }),
    title ? text(title, width / 2, 28, 17, { 'font-weight': 600, fill: '#111827' }) : '',
    ...(type === 'pie' ? pieChart : axisChart)(chart, width, height, title ? 44 : 20),
    ...legend(type === 'pie' ? labels : series.map(({ name }) => name), width, height - 24),
  ];
  const frame = { width, height, viewBox: `0 0 ${width} ${height}`, 'font-family': chartFontStack };
  return element('svg', { xmlns: 'http://www.w3.org/2000/svg', ...frame }, content.join(''));
}

function legend(entries: string[], width: number, y: number): string[] {
  if (entries.length < 2) return [];
  // Many entries move closer together, or the last ones would fall off the picture.
  const step = Math.min(110, (width - 16) / entries.length);
  const start = Math.max(16, (width - entries.length * step) / 2);
  return entries.flatMap((entry, index) => {
    const x = start + step * index;
    return [
      element('rect', { x, y, width: 12, height: 12, rx: 2, fill: chartColour(index) }),
      text(entry, x + 18, y + 11, 13, { 'text-anchor': 'start' }),
    ];
  });
}
