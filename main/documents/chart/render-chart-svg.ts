/*
 * Puts a whole chart together as one SVG string: background, title, drawing and legend. The type
 * picks between the pie and the axes, which take the same arguments.
 */
import { axisChart } from './axis-chart.ts';
import type { ChartRequest } from './chart-request.ts';
import { chartFontStack } from './chart-style.ts';
import { legend } from './legend.ts';
import { pieChart } from './pie-chart.ts';
import { element, text } from './svg.ts';
import { cutToWidth } from './text-fit.ts';

export const chartSize = { width: 800, height: 450 };

export function renderChartSvg(
  chart: ChartRequest,
  width = chartSize.width,
  height = chartSize.height,
): string {
  const { title, type, labels, series } = chart;
  // The legend comes first because its room is taken off the height left for the drawing. A pie
  // explains its labels, the other types their series.
  const key = legend(type === 'pie' ? labels : series.map(({ name }) => name), width, height);
  const content = [
    element('rect', { width, height, fill: '#fff' }),
    title
      ? text(cutToWidth(title, 17, width - 16), width / 2, 28, 17, { 'font-weight': 600, fill: '#111827' })
      : '',
    ...(type === 'pie' ? pieChart : axisChart)(chart, width, height - key.room, title ? 44 : 20),
    ...key.drawn,
  ];
  const frame = { width, height, viewBox: `0 0 ${width} ${height}`, 'font-family': chartFontStack };
  return element('svg', { xmlns: 'http://www.w3.org/2000/svg', ...frame }, content.join(''));
}
