/*
 * Checks number formats directly and everything else through the finished SVG, by its texts and a
 * few exact coordinates. Those coordinates hold for the default size of 800 by 450 without a title
 * or legend.
 */
import { expect, test } from 'vitest';
import { formatChartNumber, niceCeil } from './chart-numbers.ts';
import type { ChartRequest } from './chart-request.ts';
import { renderChartSvg } from './render-chart-svg.ts';

const draw = (type: ChartRequest['type'], values: number[], more: Partial<ChartRequest> = {}) =>
  renderChartSvg({
    type,
    labels: values.map((_, index) => `L${index}`),
    series: [{ name: 'S', values }],
    ...more,
  });
/**
 * The texts come back as they stand in the markup, still escaped.
 */
const textsOf = (svg: string) => Array.from(svg.matchAll(/>([^<]+)<\/text>/g), ([, text]) => text);

test('axes end at round numbers, and large numbers are counted in 万', () => {
  expect([0, 7, 2.2, 100, 101].map(niceCeil)).toEqual([1, 10, 2.5, 100, 200]);
  expect([-15000, 10000, 9999.999, 1 / 3].map(formatChartNumber)).toEqual(['-1.5万', '1万', '10000', '0.33']);
});

test('a chart without Chinese words writes its numbers in full', () => {
  expect(textsOf(draw('bar', [12500]))).toContain('12\u202f500');
  expect(textsOf(draw('bar', [12000], { title: '销量' }))).toContain('1.2万');
});

test('long labels wrap, and very many are thinned out', () => {
  const labels = Array(7).fill('Tangga lipat aluminium');
  // The last word can only be a text of its own if the label was wrapped.
  expect(textsOf(draw('bar', [], { labels }))).toContain('aluminium');
  // 365 days are about 2 pixels apart, so roughly every tenth label is written.
  const days = textsOf(draw('line', Array(365).fill(1))).filter((words) => words?.startsWith('L'));
  expect(days.length).toBeLessThan(45);
});

test('bars stand on the base line and carry their values while there is room', () => {
  const svg = draw('bar', [7, -3]);
  // The axis ends at 10 and a step is 364 wide: x is 56 + 0.15 * 364, and y is 410 - 0.7 * 390.
  expect(svg).toContain('<rect x="110.6" y="137" width="252.8" height="273"');
  expect(svg).toContain('<rect x="474.6" y="410" width="252.8" height="0"');
  expect(textsOf(draw('bar', Array(12).fill(7)))).toContain('7');
  // The grid writes 0, 2.5, 5, 7.5 and 10, so a "7" can only be the value on a bar.
  expect(textsOf(draw('bar', Array(13).fill(7)))).not.toContain('7');
  expect(draw('bar', Array(365).fill(7))).not.toContain('width="-');
});

test('a line with fewer values than labels ends early', () => {
  expect(draw('line', [5, 10], { labels: ['a', 'b', 'c', 'd'] })).toContain('points="147,215 329,20"');
});

// The last number counts arcs: a slice takes one, but a full circle is made of two halves.
test.each([
  [[3, 1], ['75%', '25%', 'L0', 'L1'], 2],
  [[5, 0], ['100%', 'L0', 'L1'], 2],
  [[0, -1], ['L0', 'L1'], 0],
])('a pie of %j', (values, texts, arcs) => {
  const svg = draw('pie', values);
  expect(textsOf(svg)).toEqual(texts);
  expect(svg.match(/ A\d/g) ?? []).toHaveLength(arcs);
});

test('a long legend stays on the picture', () => {
  const places = draw('pie', Array(12).fill(1)).matchAll(/<text x="([\d.]+)"/g);
  expect(Math.max(...Array.from(places, ([, x]) => Number(x)))).toBeLessThan(770);
});

test('words never become markup', () => {
  expect(textsOf(draw('pie', [], { title: '<b> & \x01' }))).toEqual(['&lt;b&gt; &amp; ']);
});
