import { attribute, elements, first, numberAttribute } from '../../../../common/formats/xml-scan.ts';
import { renderChartSvg } from '../../chart/render-chart-svg.ts';
import { partRelationships } from '../../package/part-relationships.ts';
import { type PackageParts, partText } from '../../package/read-package.ts';
import { pictureTag } from '../picture-tag.ts';
import { chartFromXml } from './chart-from-xml.ts';
import { colourOf, cqw, emuPerPoint, fillOf, styled } from './slide-style.ts';
import { slideTableHtml, slideTextHtml } from './slide-text.ts';

/** In percent of the slide. */
interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

interface Slide {
  parts: PackageParts;
  related: Map<string, string>;
  /** In EMU. */
  cx: number;
  cy: number;
}

export function renderSlide(parts: PackageParts, slidePath: string, cx: number, cy: number): string {
  const xml = partText(parts, slidePath);
  const slide = { parts, related: partRelationships(parts, slidePath), cx, cy };
  const content = elements(xml, 'p:sp|p:pic|p:graphicFrame|p:cxnSp').map((element) =>
    elementHtml(slide, element),
  );
  const style = styled({ 'aspect-ratio': `${cx}/${cy}`, background: colourOf(first(xml, 'p:bg')) ?? '#fff' });
  return `<div class="slide" ${style}>${content.join('')}</div>`;
}

function elementHtml(slide: Slide, xml: string): string {
  const name = /^<p:(\w+)/.exec(xml)?.[1];
  const box = ownBox(slide, xml) ?? (name === 'sp' && placeholderBox(xml));
  if (!box) return '';
  if (name === 'cxnSp' || attribute(xml, 'a:prstGeom', 'prst') === 'line') return lineHtml(slide, xml, box);
  if (name === 'sp') return shapeHtml(slide, xml, box);
  const content = name === 'pic' ? pictureHtml(slide, xml) : frameHtml(slide, xml, box);
  return content && block(box, content);
}

function block({ x, y, w, h }: Box, content: string, more: Parameters<typeof styled>[0] = {}): string {
  const [left, top, width, height] = [x, y, w, h].map((share) => `${Number(share.toFixed(3))}%`);
  return `<div class="el" ${styled({ left, top, width, height, ...more })}>${content}</div>`;
}

function ownBox({ cx, cy }: Slide, xml: string): Box | undefined {
  const [x, y] = ['x', 'y'].map((key) => numberAttribute(xml, 'a:off', key));
  const [w, h] = ['cx', 'cy'].map((key) => numberAttribute(xml, 'a:ext', key));
  if (x === undefined || y === undefined || w === undefined || h === undefined) return undefined;
  return { x: (x / cx) * 100, y: (y / cy) * 100, w: (w / cx) * 100, h: (h / cy) * 100 };
}

function placeholderBox(shapeXml: string): Box {
  switch (attribute(shapeXml, 'p:ph', 'type')) {
    case 'ctrTitle':
      return { x: 6, y: 30, w: 88, h: 20 };
    case 'title':
      return { x: 6, y: 5, w: 88, h: 15 };
    case 'subTitle':
      return { x: 10, y: 52, w: 80, h: 15 };
    default:
      return { x: 6, y: 23, w: 88, h: 70 };
  }
}

function lineHtml({ cx }: Slide, xml: string, box: Box): string {
  const line = first(xml, 'a:ln');
  const points = Math.max(1, (numberAttribute(line, 'a:ln', 'w') ?? 0) / emuPerPoint);
  return block({ ...box, h: 0 }, '', {
    'border-top': `${cqw(points, cx / emuPerPoint)} solid ${colourOf(line) ?? '#999'}`,
  });
}

function shapeHtml({ cx }: Slide, xml: string, box: Box): string {
  const background = fillOf(first(xml, 'p:spPr'));
  const textBody = first(xml, 'p:txBody');
  if (!textBody && !background) return '';
  const isTitle = /^(title|ctrTitle)$/.test(attribute(xml, 'p:ph', 'type') ?? '');
  const anchor = attribute(xml, 'a:bodyPr', 'anchor');
  return block(box, slideTextHtml(textBody, cx / emuPerPoint, isTitle ? 36 : 18), {
    'justify-content': anchor === 'ctr' ? 'center' : anchor === 'b' ? 'flex-end' : 'flex-start',
    background,
    // Spacing would thicken a thin bar.
    padding: textBody.includes('<a:t') && '0.6cqw 0.8cqw',
  });
}

function pictureHtml({ parts, related }: Slide, xml: string): string {
  const name = related.get(attribute(xml, 'a:blip', 'r:embed') ?? '') ?? '';
  const bytes = parts.get(name);
  return bytes && /\.(png|jpe?g|gif|svg)$/i.test(name) ? pictureTag(name, bytes) : '';
}

function frameHtml({ parts, related, cx, cy }: Slide, xml: string, { w, h }: Box): string {
  const table = first(xml, 'a:tbl');
  if (table) return slideTableHtml(table);
  const chart = chartFromXml(partText(parts, related.get(attribute(xml, 'c:chart', 'r:id') ?? '') ?? ''));
  // The size that the box has on a slide 960 units wide.
  return chart ? renderChartSvg(chart, Math.round(w * 9.6), Math.round((h * 9.6 * cy) / cx)) : '';
}
