/*
 * Draws bar and line charts as a list of SVG strings. `axesOf` settles the geometry once, and the
 * grid, the category labels and the bars or lines all place themselves by it. The margins depend
 * on the words: wide numbers push the left edge inwards, and tall category labels lift the base
 * line.
 */
import { categoryLabels } from './category-labels.ts';
import { niceCeil, numberFormatOf } from './chart-numbers.ts';
import type { ChartRequest } from './chart-request.ts';
import { chartColour } from './chart-style.ts';
import { element, plain, text } from './svg.ts';
import { textWidth } from './text-fit.ts';

const gridLines = [0, 0.25, 0.5, 0.75, 1];
const ink = { fill: '#374151' };

type Axes = ReturnType<typeof axesOf>;

/** Bars or lines over their grid. */
export function axisChart(chart: ChartRequest, width: number, height: number, top: number): string[] {
  const axes = axesOf(chart, width, height, top);
  const labels = axes.categories.draw(axes.x, axes.base);
  // Later elements paint over earlier ones, so the grid comes first and lies behind the data.
  return [...grid(axes), ...labels, ...(chart.type === 'line' ? lines(chart, axes) : bars(chart, axes))];
}

function axesOf(chart: ChartRequest, width: number, height: number, top: number) {
  const { labels, series } = chart;
  const format = numberFormatOf(chart);
  // The 0 keeps negative values from setting the scale. With no value above 0, `niceCeil` gives 1,
  // so `y` never divides by zero.
  const max = niceCeil(series.flatMap(({ values }) => values).reduce((a, b) => Math.max(a, b), 0));
  const left = Math.max(56, ...gridLines.map((fraction) => textWidth(format(max * fraction), 12) + 10));
  const right = width - 16;
  // Without labels the whole width counts as one step, which avoids a division by zero.
  const step = (right - left) / Math.max(1, labels.length);
  const categories = categoryLabels(labels, step);
  const base = Math.max(top, height - 40 - categories.room);
  return {
    format,
    categories,
    left,
    right,
    base,
    max,
    step,
    // The middle of a category: two labels between 56 and 784 give a step of 364, so the first is
    // at 238.
    x: (category: number) => left + step * (category + 0.5),
    // Negative values lie on the base line. With a base of 410, a top of 20 and a maximum of 10,
    // the value 7 is at 410 - 0.7 * 390 = 137.
    y: (value: number) => base - (Math.max(0, value) / max) * (base - top),
  };
}

function grid({ format, left, right, max, y }: Axes): string[] {
  return gridLines.flatMap((fraction) => {
    const at = y(max * fraction);
    return [
      element('line', { x1: left, y1: at, x2: right, y2: at, stroke: '#E5E7EB' }),
      text(format(max * fraction), left - 8, at + 4, 12, {
        'text-anchor': 'end',
        fill: '#6B7280',
      }),
    ];
  });
}

function bars({ labels, series }: ChartRequest, { format, left, base, step, y }: Axes): string[] {
  // The bars of a category share 70% of its step, and 15% stays free on either side. A step of 364
  // with one series gives 254.8, less a gap of 2.
  const room = (step * 0.7) / series.length;
  // Very many bars give up their gap before they vanish.
  const width = Math.max(room - 2, room / 2);
  // Values that would run into each other are left to the grid.
  const valueRoom = series.length > 1 ? room + 2 : step;
  const showsValues =
    labels.length <= 12 &&
    series.every(({ values }) => values.every((value) => textWidth(format(value), 10) <= valueRoom));
  return series.flatMap(({ values }, index) =>
    values.map((value, category) => {
      const x = left + step * (category + 0.15) + room * index;
      const bar = element('rect', {
        x,
        y: y(value),
        width,
        height: base - y(value),
        rx: 2,
        fill: chartColour(index),
      });
      return showsValues ? bar + text(format(value), x + width / 2, y(value) - 5, 11, ink) : bar;
    }),
  );
}

function lines({ series }: ChartRequest, { x, y }: Axes): string[] {
  return series.flatMap(({ values }, index) => {
    const colour = chartColour(index);
    // Points follow the values and not the labels, so a short series ends early.
    const dots = values.map((value, category) => ({ cx: x(category), cy: y(value) }));
    const points = dots.map(({ cx, cy }) => `${plain(cx)},${plain(cy)}`).join(' ');
    return [
      element('polyline', { points, fill: 'none', stroke: colour, 'stroke-width': 2.5 }),
      ...dots.map((dot) => element('circle', { ...dot, r: 3.5, fill: colour })),
    ];
  });
}
