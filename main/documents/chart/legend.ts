/*
 * Sets coloured squares with their words in centred rows at the bottom of a picture. Entries are
 * first cut and spread over rows, and only then placed, since centring needs each row's full
 * width. With fewer than two entries there is nothing to tell apart, so no room is taken.
 */
import { chartColour } from './chart-style.ts';
import { element, text } from './svg.ts';
import { cutToWidth, textWidth } from './text-fit.ts';

const size = 13;
const rowHeight = 20;
const mostRows = 5;
/** The square before an entry's words, and the gap after them. */
const around = 18 + 12;

/** Centred rows at the foot of the picture, and how much of its height they take. */
export function legend(entries: string[], width: number, height: number): { drawn: string[]; room: number } {
  if (entries.length < 2) return { drawn: [], room: 0 };
  const rows = rowsOf(entries, width - 32);
  const drawn = rows.flatMap((row, down) => {
    const y = height - 24 - rowHeight * (rows.length - 1 - down);
    const start = (width - (row.at(-1)?.end ?? 0)) / 2;
    return row.flatMap(({ words, colour, x }) => [
      element('rect', { x: start + x, y, width: 12, height: 12, rx: 2, fill: colour }),
      text(words, start + x + 18, y + 11, size, { 'text-anchor': 'start' }),
    ]);
  });
  return { drawn, room: 4 + rowHeight * rows.length };
}

function rowsOf(entries: string[], width: number) {
  // Words are cut so that enough entries fit side by side: 12 entries need 3 to a row, and at a
  // width of 768 each gets 768 / 3 - 30 = 226.
  const widest = width / Math.ceil(entries.length / mostRows) - around;
  let row: { words: string; colour: string; x: number; end: number }[] = [];
  const rows = [row];
  for (const [index, entry] of entries.entries()) {
    const words = cutToWidth(entry, size, widest);
    const needed = textWidth(words, size) + around;
    if ((row.at(-1)?.end ?? 0) + needed > width) {
      row = [];
      // The new row is added while empty and filled through the same array.
      rows.push(row);
    }
    const x = row.at(-1)?.end ?? 0;
    row.push({ words, colour: chartColour(index), x, end: x + needed });
  }
  return rows;
}
