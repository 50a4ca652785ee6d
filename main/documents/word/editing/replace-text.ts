import { decodeXml, escapeXml } from '../../../../common/formats/xml-text.ts';

interface Replaced {
  xml: string;
  /** How many places were changed. */
  n: number;
}

const textElement = /<w:t(?:\s[^<>]*?)?(?:\/>|>([^<]*)<\/w:t>)/g;

/** Nobody sees where a line may not break, and a keyboard has only one of the apostrophes. */
function placesOf(find: string): RegExp {
  const sign = /(?<space>[ \u00a0\u202f])|(?<apostrophe>(?<=\p{L})['’](?=\p{L}))|./gsu;
  const signs = Array.from(find.matchAll(sign), ([one, space, apostrophe]) =>
    space ? '[ \\u00a0\\u202f]' : apostrophe ? "['’]" : RegExp.escape(one),
  );
  return new RegExp(signs.join('') || '(?!)', 'gu');
}

/** The same in what elements hold as a whole. */
export function replaceInValues(xml: string, find: string, replace: string): string {
  const places = placesOf(find);
  return xml.replace(/(?<=>)[^<>]+(?=<)/g, (text) => {
    const value = decodeXml(text);
    const changed = value.replace(places, () => replace);
    return changed === value ? text : escapeXml(changed);
  });
}

/** Cuts at every start and end of a paragraph, since a text box puts paragraphs inside a paragraph. */
export function replaceInDocument(documentXml: string, find: string, replace: string): Replaced {
  const places = placesOf(find);
  const pieces = documentXml
    .split(/(?=<\/?w:p[\s>])/)
    .map((piece) => replaceInParagraph(piece, places, replace));
  return { xml: pieces.map(({ xml }) => xml).join(''), n: pieces.reduce((sum, { n }) => sum + n, 0) };
}

/** A match may run across differently formatted pieces; the replacement looks like the piece it begins in. */
function replaceInParagraph(paragraphXml: string, places: RegExp, replace: string): Replaced {
  const texts = Array.from(paragraphXml.matchAll(textElement), ([, text = '']) => decodeXml(text));
  const whole = texts.join('');
  const found = [...whole.matchAll(places)];
  if (found.length === 0) return { xml: paragraphXml, n: 0 };

  const pieces: string[] = [];
  let n = 0;
  let taken = 0;
  let end = 0;
  for (const { length } of texts) {
    end += length;
    let piece = '';
    for (let next = found[n]; next && next.index < end; next = found[n]) {
      piece += whole.slice(taken, next.index) + replace;
      taken = next.index + next[0].length;
      n++;
    }
    pieces.push(piece + whole.slice(taken, end));
    taken = Math.max(taken, end);
  }
  const rewritten = () => `<w:t xml:space="preserve">${escapeXml(pieces.shift() ?? '')}</w:t>`;
  return { xml: paragraphXml.replace(textElement, rewritten), n };
}
