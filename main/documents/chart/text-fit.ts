import { displayWidth } from '../excel/cell-value.ts';

/** An estimate, on the wide side: which font will draw the words is not known. */
export const textWidth = (words: string, size: number): number => displayWidth(words) * size * 0.58;

export function cutToWidth(words: string, size: number, width: number): string {
  if (textWidth(words, size) <= width) return words;
  let kept = '';
  for (const letter of words) {
    if (kept && textWidth(`${kept}${letter}…`, size) > width) break;
    kept += letter;
  }
  return `${kept.trimEnd()}…`;
}

/** Breaks at spaces and between Chinese characters. A word that is too wide stays whole. */
export function wrapToWidth(words: string, size: number, width: number): string[] {
  const lines: string[] = [];
  let line = '';
  for (const piece of words.split(/(?=\s)|(?<=\p{sc=Han})(?=\p{sc=Han})/u)) {
    if (line && textWidth(line + piece, size) > width) {
      lines.push(line);
      line = '';
    }
    line = (line + piece).trimStart();
  }
  return [...lines, line];
}
