import { decodeXml, escapeXml } from '../../../../common/formats/xml-text.ts';

interface Replaced {
  xml: string;
  /** How many places were changed. */
  n: number;
}

const textElement = /<w:t(?:\s[^<>]*?)?(?:\/>|>([^<]*)<\/w:t>)/g;

/** Cuts at every start and end of a paragraph, since a text box puts paragraphs inside a paragraph. */
export function replaceInDocument(documentXml: string, find: string, replace: string): Replaced {
  const pieces = documentXml
    .split(/(?=<\/?w:p[\s>])/)
    .map((piece) => replaceInParagraph(piece, find, replace));
  return { xml: pieces.map(({ xml }) => xml).join(''), n: pieces.reduce((sum, { n }) => sum + n, 0) };
}

/** A match may run across differently formatted pieces; the replacement looks like the piece it begins in. */
function replaceInParagraph(paragraphXml: string, find: string, replace: string): Replaced {
  const texts = Array.from(paragraphXml.matchAll(textElement), ([, text = '']) => decodeXml(text));
  const whole = texts.join('');
  const pieces: string[] = [];
  let next = find ? whole.indexOf(find) : -1;
  if (next < 0) return { xml: paragraphXml, n: 0 };

  let n = 0;
  let taken = 0;
  let end = 0;
  for (const { length } of texts) {
    end += length;
    let piece = '';
    while (next >= 0 && next < end) {
      piece += whole.slice(taken, next) + replace;
      taken = next + find.length;
      next = whole.indexOf(find, taken);
      n++;
    }
    pieces.push(piece + whole.slice(taken, end));
    taken = Math.max(taken, end);
  }
  const rewritten = () => `<w:t xml:space="preserve">${escapeXml(pieces.shift() ?? '')}</w:t>`;
  return { xml: paragraphXml.replace(textElement, rewritten), n };
}
