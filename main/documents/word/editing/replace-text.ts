import { decodeXml, escapeXml } from '../../../../common/formats/xml-text.ts';

interface Replaced {
  xml: string;
  /** How many places were changed. */
  n: number;
}

const textElement = /<w:t(?:\s[^<>]*?)?(?:\/>|>([^<]*)<\/w:t>)/g;

/** Nobody sees where a line may not break. */
const withPlainSpaces = (text: string) => text.replace(/[\u00a0\u202f]/g, ' ');

/** The same in what elements hold as a whole. */
export const replaceInValues = (xml: string, find: string, replace: string): string =>
  xml.replace(/(?<=>)[^<>]+(?=<)/g, (text) => {
    const value = decodeXml(text);
    return value.includes(find) ? escapeXml(value.replaceAll(find, () => replace)) : text;
  });

/** Cuts at every start and end of a paragraph, since a text box puts paragraphs inside a paragraph. */
export function replaceInDocument(documentXml: string, find: string, replace: string): Replaced {
  const wanted = withPlainSpaces(find);
  const pieces = documentXml
    .split(/(?=<\/?w:p[\s>])/)
    .map((piece) => replaceInParagraph(piece, wanted, replace));
  return { xml: pieces.map(({ xml }) => xml).join(''), n: pieces.reduce((sum, { n }) => sum + n, 0) };
}

/** A match may run across differently formatted pieces; the replacement looks like the piece it begins in. */
function replaceInParagraph(paragraphXml: string, find: string, replace: string): Replaced {
  const texts = Array.from(paragraphXml.matchAll(textElement), ([, text = '']) => decodeXml(text));
  const whole = texts.join('');
  const searched = withPlainSpaces(whole);
  const pieces: string[] = [];
  let next = find ? searched.indexOf(find) : -1;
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
      next = searched.indexOf(find, taken);
      n++;
    }
    pieces.push(piece + whole.slice(taken, end));
    taken = Math.max(taken, end);
  }
  const rewritten = () => `<w:t xml:space="preserve">${escapeXml(pieces.shift() ?? '')}</w:t>`;
  return { xml: paragraphXml.replace(textElement, rewritten), n };
}
