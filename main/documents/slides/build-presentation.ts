import PptxGenJS from 'pptxgenjs';
import { writableInXml } from '../../../common/formats/xml-text.ts';
import type { ChartRequest } from '../chart/chart-request.ts';
import { chartPalette } from '../chart/chart-style.ts';
import { displayWidth } from '../excel/cell-value.ts';
import type { MediaImage } from '../media/load-image.ts';
import { layOutTable } from './table-pages.ts';

export interface Slide {
  title: string;
  subtitle?: string;
  bullets?: string[];
  table?: (string | number)[][];
  image?: MediaImage;
  chart?: ChartRequest;
  notes?: string;
}

/** In inches, as all places and sizes here. */
interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

const fontFace = 'Microsoft YaHei';
const ink = { fontFace, color: '1F2328' };
const seriesColors = chartPalette.map((color) => color.slice(1));
const accent = seriesColors[0];
const whole: Box = { x: 0.6, y: 1.45, w: 12.13, h: 5.45 };
const leftHalf: Box = { ...whole, w: 5.765 };
const rightHalf: Box = { ...leftHalf, x: 6.965 };

export async function buildPresentation(slides: Slide[], title?: string): Promise<Buffer> {
  const presentation = new PptxGenJS();
  presentation.layout = 'LAYOUT_WIDE';
  presentation.title = writableInXml(title || slides[0]?.title || '');
  presentation.company = 'Tova';
  // The writer would put its own name into both.
  presentation.author = 'Tova';
  presentation.subject = '';
  for (const [index, slide] of slides.map(writable).entries()) {
    const isCover = index === 0 && !slide.bullets?.length && !hasVisual(slide);
    (isCover ? coverSlide : contentSlide)(presentation, slide);
  }
  const bytes = await presentation.write({ outputType: 'nodebuffer' });
  if (!Buffer.isBuffer(bytes)) throw new Error('The presentation could not be written');
  return bytes;
}

/** The writer lets through characters that leave a file unreadable. */
function writable({ image, ...words }: Slide): Slide {
  const clean = (_key: string, value: unknown) => (typeof value === 'string' ? writableInXml(value) : value);
  return { ...JSON.parse(JSON.stringify(words, clean)), image };
}

const hasVisual = ({ chart, image, table }: Slide) =>
  Boolean(chart || image || table?.some((row) => row.length > 0));

function coverSlide(presentation: PptxGenJS, { title, subtitle, notes }: Slide): void {
  const page = presentation.addSlide();
  page.background = { color: 'F7F9FC' };
  page.addShape('rect', { x: 0, y: 0, w: 0.25, h: 7.5, fill: { color: accent } });
  page.addText(title, { ...ink, x: 1, y: 2.4, w: 11.33, h: 1.4, fontSize: 40, bold: true });
  if (subtitle)
    page.addText(subtitle, { fontFace, color: '57606A', x: 1, y: 3.9, w: 11.33, h: 0.8, fontSize: 20 });
  if (notes) page.addNotes(notes);
}

function contentSlide(presentation: PptxGenJS, slide: Slide): void {
  const { title, bullets = [], chart, image, table, notes } = slide;
  const page = titledPage(presentation, title);
  const box = bullets.length > 0 ? rightHalf : whole;
  if (bullets.length > 0) addBullets(page, bullets, hasVisual(slide) ? leftHalf : whole);
  if (chart) addNativeChart(page, chart, box);
  else if (image) addPicture(page, image, box);
  else if (table && hasVisual(slide)) addTable(page, table, box, () => titledPage(presentation, title));
  if (notes) page.addNotes(notes);
}

function titledPage(presentation: PptxGenJS, title: string): PptxGenJS.Slide {
  const page = presentation.addSlide();
  // A title too long for one line gets two smaller ones, which stay above the rule.
  const fontSize = displayWidth(title) > 52 ? 20 : 28;
  page.addText(title, { ...ink, ...whole, y: 0.45, h: 0.8, fontSize, bold: true, margin: 0 });
  page.addShape('line', { x: whole.x, y: 1.25, w: 1.2, h: 0, line: { color: accent, width: 3 } });
  return page;
}

function addBullets(page: PptxGenJS.Slide, bullets: string[], box: Box): void {
  const paragraphs = bullets.map((bullet) => ({
    text: bullet.trimStart().replace(/[\r\n]+/g, ' '),
    options: { bullet: true, indentLevel: /^\s{2}/.test(bullet) ? 1 : 0, breakLine: true },
  }));
  page.addText(paragraphs, {
    ...ink,
    ...box,
    fontSize: bullets.length > 7 ? 16 : 20,
    valign: 'top',
    paraSpaceAfter: 8,
  });
}

function addNativeChart(
  page: PptxGenJS.Slide,
  { type, title, labels, series }: ChartRequest,
  box: Box,
): void {
  const isPie = type === 'pie';
  const drawn = isPie ? series.slice(0, 1) : series;
  const data = drawn.map(({ name, values }) => ({
    name,
    labels,
    values: labels.map((_, index) => values[index] ?? 0),
  }));
  const longestValue = Math.max(0, ...data.flatMap(({ values }) => values.map(displayWidth)));
  const valuesFit = labels.length * (type === 'bar' ? drawn.length : 1) * longestValue * 0.1 <= box.w - 1;
  page.addChart(type, data, {
    ...box,
    // Given more colours than series, the writer paints each bar of a single series differently.
    chartColors: isPie ? seriesColors : seriesColors.slice(0, drawn.length),
    showLegend: isPie || drawn.length > 1,
    legendPos: 'b',
    legendFontFace: fontFace,
    showTitle: Boolean(title),
    title,
    titleFontSize: 14,
    titleFontFace: fontFace,
    catAxisLabelFontFace: fontFace,
    valAxisLabelFontFace: fontFace,
    valGridLine: { color: 'E5E7EB', size: 0.75 },
    showPercent: isPie,
    showValue: !isPie && labels.length <= 8 && valuesFit,
    dataLabelFontSize: 10,
    dataLabelFontFace: fontFace,
    // The writer's own format rounds 0.4 to 0.
    dataLabelFormatCode: isPie ? '0%' : 'General',
    ...(type === 'line' && { dataLabelPosition: 't' }),
  });
}

function addPicture(page: PptxGenJS.Slide, { data, mime, width, height }: MediaImage, box: Box): void {
  const scale = Math.min(box.w / width, box.h / height);
  const [w, h] = [width * scale, height * scale];
  page.addImage({
    data: `${mime};base64,${data.toString('base64')}`,
    x: box.x + (box.w - w) / 2,
    y: box.y,
    w,
    h,
  });
}

function addTable(
  first: PptxGenJS.Slide,
  table: (string | number)[][],
  box: Box,
  nextPage: () => PptxGenJS.Slide,
): void {
  const { fontSize, columnWidths, pages } = layOutTable(table, box);
  for (const [index, rows] of pages.entries()) {
    const cells = rows.map((row, down) =>
      row.cells.map((text) => ({
        text,
        options: down === 0 ? { bold: true, fill: { color: 'F2F4F7' } } : {},
      })),
    );
    // Further slides have no bullets beside the table.
    const [page, place] = index === 0 ? [first, box] : [nextPage(), whole];
    page.addTable(cells, {
      ...ink,
      ...place,
      h: rows.reduce((total, { height }) => total + height, 0),
      colW: columnWidths.map((width) => (width * place.w) / box.w),
      rowH: rows.map(({ height }) => height),
      fontSize,
      valign: 'middle',
      border: { type: 'solid', pt: 0.75, color: 'D0D7DE' },
    });
  }
}
