import { attribute, elements, first, numberAttribute, textOf } from '../../../../common/formats/xml-scan.ts';
import { escapeXml } from '../../../../common/formats/xml-text.ts';
import { colourOf, cqw, emuPerPoint, fillOf, styled } from './slide-style.ts';

export function slideTextHtml(textBody: string, slideWidthPt: number, defaultSize: number): string {
  const unit = (points: number) => cqw(points, slideWidthPt);
  const sizeOf = (run = '') => (numberAttribute(run, 'a:rPr', 'sz') ?? 0) / 100 || defaultSize;
  const isBreak = (item = '') => item.startsWith('<a:br');

  const runHtml = (run: string) => {
    const style = styled({
      'font-size': unit(sizeOf(run)),
      'font-weight': attribute(run, 'a:rPr', 'b') === '1' && 700,
      'font-style': attribute(run, 'a:rPr', 'i') === '1' && 'italic',
      color: colourOf(run),
    });
    return `<span ${style}>${escapeXml(textOf(run, 'a:t'))}</span>`;
  };

  const paragraphHtml = (paragraph: string) => {
    const properties = first(paragraph, 'a:pPr');
    const margin = (numberAttribute(properties, 'a:pPr', 'marL') ?? 0) / emuPerPoint;
    const items = elements(paragraph, 'a:r|a:br');
    const size = isBreak(items[0]) ? defaultSize : sizeOf(items[0]);
    const char = bulletOf(properties);
    const indent = (numberAttribute(properties, 'a:pPr', 'indent') ?? 0) / emuPerPoint;
    const hang = unit(Math.max(indent < 0 ? -indent : margin, size));
    const bullet = char
      ? `<span style="display:inline-block;width:${hang};margin-left:-${hang}">${escapeXml(char)}</span>`
      : '';
    const style = styled({
      'text-align': alignmentOf(properties),
      'padding-left': unit(char ? Math.max(margin, -indent, size) : margin),
      'font-size': unit(size),
      'line-height': 1.25,
      'margin-bottom': unit(size * 0.35),
    });
    const content = items.map((item) => (isBreak(item) ? '<br>' : runHtml(item))).join('');
    return `<p ${style}>${bullet}${content || '&nbsp;'}</p>`;
  };
  return elements(textBody, 'a:p').map(paragraphHtml).join('');
}

/** In a font of signs, such as Wingdings, a letter stands for the dot or arrow that it shows there. */
function bulletOf(properties: string): string | undefined {
  const char = attribute(properties, 'a:buChar', 'char');
  const font = attribute(properties, 'a:buFont', 'typeface') ?? '';
  return char && /symbol|dings/i.test(font) ? '•' : char;
}

function alignmentOf(xml: string): string {
  const alignment = attribute(xml, 'a:pPr', 'algn');
  return alignment === 'ctr' ? 'center' : alignment === 'r' ? 'right' : 'left';
}

export function slideTableHtml(tableXml: string): string {
  const rows = elements(tableXml, 'a:tr').map((row, place) => {
    const cells = elements(row, 'a:tc').map((cell) => {
      const style = styled({
        background: fillOf(first(cell, 'a:tcPr')),
        color: colourOf(first(cell, 'a:rPr')),
        'text-align': alignmentOf(cell),
        'font-weight': place === 0 && 600,
      });
      return `<td ${style}>${escapeXml(textOf(cell, 'a:t'))}</td>`;
    });
    return `<tr>${cells.join('')}</tr>`;
  });
  return `<table>${rows.join('')}</table>`;
}
