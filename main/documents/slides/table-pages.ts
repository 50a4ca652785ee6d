import { displayWidth } from '../excel/cell-value.ts';

/** Sizes in inches. */
export interface TableLayout {
  fontSize: number;
  columnWidths: number[];
  /** Each begins with the header row. */
  pages: { cells: string[]; height: number }[][];
}

const cellPadding = { across: 0.2, down: 0.14 };
const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);

/** The writer's own paging breaks lines only at spaces, so Chinese tables would run off the slide. */
export function layOutTable(table: (string | number)[][], box: { w: number; h: number }): TableLayout {
  const fontSize = table.length > 10 ? 11 : 14;
  const [letterWidth, lineHeight] = [(fontSize / 72) * 0.56, (fontSize / 72) * 1.35];
  // Rows of unequal length make a file that needs repair.
  const columns = Array.from({ length: Math.max(...table.map((row) => row.length)) }, (_, index) => index);
  const texts = table.map((row) => columns.map((index) => String(row[index] ?? '')));
  const weights = columns.map(
    (index) => Math.min(40, Math.max(8, ...texts.map((row) => displayWidth(row[index])))) + 4,
  );
  const columnWidths = weights.map((weight) => (box.w * weight) / sum(weights));

  const linesOf = (text: string, index: number) => {
    const letters = Math.max(1, ((columnWidths[index] ?? 0) - cellPadding.across) / letterWidth);
    return sum(text.split('\n').map((line) => Math.max(1, Math.ceil(displayWidth(line) / letters))));
  };
  const rows = texts.map((cells) => ({
    cells,
    height: Math.max(...cells.map(linesOf)) * lineHeight + cellPadding.down,
  }));

  let page = rows.slice(0, 1);
  const pages = [page];
  for (const row of rows.slice(1)) {
    if (page.length > 1 && sum(page.map(({ height }) => height)) + row.height > box.h) {
      page = rows.slice(0, 1);
      pages.push(page);
    }
    page.push(row);
  }
  return { fontSize, columnWidths, pages };
}
