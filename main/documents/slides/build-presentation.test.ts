import { expect, test } from 'vitest';
import { partText, readPackage } from '../package/read-package.ts';
import { buildPresentation, type Slide } from './build-presentation.ts';

async function built(...slides: Slide[]) {
  const parts = await readPackage(await buildPresentation(slides), 'pptx');
  const named = (pattern: RegExp) =>
    [...parts.keys()].filter((name) => pattern.test(name)).map((name) => partText(parts, name));
  return { pages: named(/^ppt\/slides\/slide/), charts: named(/^ppt\/charts\/chart/) };
}

const inches = (size: number) => Math.round(size * 914_400);
const image = { data: Buffer.from('png'), mime: 'image/png', ext: 'png', width: 800, height: 600 } as const;

test.each<[string, Partial<Slide>, string, string]>([
  ['a cover', {}, 'Below', '\b'],
  ['no cover', { bullets: [' one'] }, '<a:t>one<', 'lvl="1"'],
  ['a sub-point', { bullets: ['  sub'] }, 'lvl="1"', 'Below'],
  ['many bullets', { bullets: Array(8).fill('x') }, 'sz="1600"', 'sz="2000"'],
  ['a table beside bullets', { bullets: ['x'], table: [['a']] }, `x="${inches(6.965)}"`, 'Below'],
  ['a picture in place of a table', { image, table: [['a']] }, `cx="${inches((5.45 * 4) / 3)}"`, '<a:tbl>'],
])('%s', async (_name, slide, has, lacks) => {
  const { pages } = await built({ title: 'Title\b', subtitle: 'Below', ...slide });
  expect(pages[0]).toContain(has);
  expect(pages[0]).not.toContain(lacks);
});

test('a long table goes on under its title and header, and loses no row', async () => {
  const rows = Array.from({ length: 30 }, (_, index) => [`row ${index}`, '没有空格的长句子'.repeat(20)]);
  const { pages } = await built({ title: 'Prices', table: [['Head'], ...rows] });
  expect(pages.length).toBeGreaterThan(2);
  for (const page of pages) expect(page).toMatch(/Prices.*Head/s);
  expect(pages.join().match(/row \d+/g)).toEqual(rows.map(([name]) => name));
});

test('a pie is a native chart of the first series', async () => {
  const series = ['first', 'second'].map((name) => ({ name, values: [1, 2] }));
  const { pages, charts } = await built({
    title: '',
    image,
    chart: { type: 'pie', labels: ['a', 'b'], series },
  });
  expect(pages[0]).not.toContain('<p:pic>');
  expect(charts[0]).toMatch(/pieChart.*first.*<c:legend>/s);
  expect(charts[0]).not.toContain('second');
});
