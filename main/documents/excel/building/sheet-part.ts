import { officeRelations } from '../../package/new-package.ts';
import { columnLetters } from '../cell-address.ts';
import { type CellValue, displayWidth, toCellValue } from '../cell-value.ts';
import { cellXml, type StoredText } from '../cell-xml.ts';
import type { NewSheet } from './new-sheet.ts';
import { spreadsheetSchema, styles } from './styles.ts';

const widestColumn = 60;

interface SheetPart {
  xml: string;
  /** The cells that can be filtered by. */
  filter?: string;
}

/** `drawing` is the id of the part with its pictures. */
export function sheetPart(
  { rows, header = true }: NewSheet,
  storedText: StoredText,
  drawing?: string,
): SheetPart {
  const widths = columnWidths(rows);
  const hasHeader = header && widths.length > 0;
  const lines = rows.map((values, row) => rowXml(values, row, hasHeader && row === 0, storedText));
  const frozen =
    '<sheetViews><sheetView workbookViewId="0"><pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/></sheetView></sheetViews>';
  const columns = widths.map(
    (width, i) => `<col min="${i + 1}" max="${i + 1}" width="${width}" customWidth="1"/>`,
  );
  const filter = hasHeader ? `$A$1:$${columnLetters(widths.length - 1)}$1` : undefined;
  const xml = [
    `<worksheet xmlns="${spreadsheetSchema}" xmlns:r="${officeRelations}">`,
    hasHeader ? frozen : '',
    '<sheetFormatPr defaultRowHeight="15"/>',
    columns.length > 0 ? `<cols>${columns.join('')}</cols>` : '',
    `<sheetData>${lines.join('')}</sheetData>`,
    filter ? `<autoFilter ref="${filter.replaceAll('$', '')}"/>` : '',
    drawing ? `<drawing r:id="${drawing}"/>` : '',
    '</worksheet>',
  ].join('');
  return { xml, filter };
}

function columnWidths(rows: CellValue[][]): number[] {
  const widths: number[] = [];
  for (const row of rows) {
    for (const [index, value] of row.entries())
      widths[index] = Math.min(widestColumn, Math.max(widths[index] ?? 8, displayWidth(value) + 2));
  }
  return widths;
}

/** How many lines a text takes in the widest column. */
const linesOf = (value: ReturnType<typeof toCellValue>) =>
  typeof value === 'string'
    ? value
        .split('\n')
        .reduce((sum, line) => sum + Math.max(1, Math.ceil(displayWidth(line) / widestColumn)), 0)
    : 1;

function rowXml(values: CellValue[], row: number, isHeader: boolean, storedText: StoredText): string {
  const lines = values.map((value) => (isHeader ? 1 : linesOf(toCellValue(value))));
  const cells = values.map((value, column) => {
    const style = isHeader ? styles.heading : (lines[column] ?? 1) > 1 ? styles.wrapped : undefined;
    return value === null ? '' : cellXml(`${columnLetters(column)}${row + 1}`, style, value, storedText);
  });
  // Not every program makes room for wrapped text by itself. No row can be higher than 409 points.
  const most = Math.max(1, ...lines);
  const height = most > 1 ? ` ht="${Math.min(409, 17 * most)}" customHeight="1"` : '';
  const bold = isHeader ? ` s="${styles.bold}" customFormat="1"` : '';
  return `<row r="${row + 1}"${height}${bold}>${cells.join('')}</row>`;
}
