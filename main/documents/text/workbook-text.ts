import { columnIndex, lastColumn } from '../excel/cell-address.ts';
import { listSheets, sheetPart } from '../excel/list-sheets.ts';
import { type PackageParts, partText } from '../package/read-package.ts';
import { elements, first, ownAttribute, textOf } from '../package/xml-scan.ts';

const otherParts = ['xl/_rels/workbook.xml.rels', 'xl/sharedStrings.xml', 'xl/styles.xml'];

export const isWorkbookPart = (name: string): boolean => sheetPart.test(name) || otherParts.includes(name);

/** What the cells of all sheets refer to. */
interface Lookups {
  strings: string[];
  dateStyles: Set<number>;
  /** The serial number of 1970-01-01. */
  epoch: number;
}

export function workbookText(parts: PackageParts): string {
  const from1904 = /\sdate1904="(1|true)"/.test(partText(parts, 'xl/workbook.xml'));
  const lookups = {
    strings: elements(partText(parts, 'xl/sharedStrings.xml'), 'si').map((item) => textOf(item, 't')),
    dateStyles: dateStylesOf(partText(parts, 'xl/styles.xml')),
    epoch: from1904 ? 24_107 : 25_569,
  };
  return listSheets(parts)
    .map(({ name, part }) => ({ name, text: sheetText(partText(parts, part), lookups) }))
    .filter(({ text }) => text)
    .map(({ name, text }) => `## 工作表:${name}\n${text}`)
    .join('\n\n');
}

function dateStylesOf(styles: string): Set<number> {
  const idOf = (element: string) => Number(ownAttribute(element, 'numFmtId'));
  const codes = new Map(
    elements(styles, 'numFmt').map((format) => [idOf(format), ownAttribute(format, 'formatCode')]),
  );
  const formats = elements(first(styles, 'cellXfs'), 'xf').map(idOf);
  return new Set(formats.flatMap((id, position) => (showsDate(id, codes.get(id)) ? [position] : [])));
}

function showsDate(id: number, code = ''): boolean {
  if ((id >= 14 && id <= 22) || (id >= 45 && id <= 47)) return true;
  return /[ymdh]/i.test(code.replace(/"[^"]*"|\[[^\]]*\]|\\./g, ''));
}

function sheetText(xml: string, lookups: Lookups): string {
  return elements(xml, 'row')
    .map((row) => rowText(row, lookups))
    .filter(Boolean)
    .join('\n');
}

function rowText(xml: string, lookups: Lookups): string {
  const cells: string[] = [];
  let column = -1;
  for (const cell of elements(xml, 'c')) {
    const letters = ownAttribute(cell, 'r')?.match(/^[A-Z]+/i)?.[0];
    column = letters ? columnIndex(letters) : column + 1;
    const text = cellText(cell, lookups).replace(/\s+/g, (gap) => (/[\r\n]/.test(gap) ? ' ' : gap));
    if (text && column <= lastColumn) cells[column] = text;
  }
  return cells.join('\t');
}

function cellText(cell: string, { strings, dateStyles, epoch }: Lookups): string {
  const type = ownAttribute(cell, 't');
  if (type === 'inlineStr') return textOf(cell, 't');
  const value = textOf(cell, 'v');
  if (value === '') {
    // A formula that no program has computed yet must not look like a free cell.
    const formula = textOf(cell, 'f');
    return formula && `=${formula}`;
  }
  if (type === 's') return strings[Number(value)] ?? '';
  if (type === 'b') return value === '1' ? 'TRUE' : value === '0' ? 'FALSE' : value;
  return (dateStyles.has(Number(ownAttribute(cell, 's'))) && dateText(Number(value) - epoch)) || value;
}

function dateText(days: number): string | undefined {
  const date = new Date(Math.round(days * 86_400_000));
  if (!(date.getUTCFullYear() >= 0 && date.getUTCFullYear() <= 9999)) return undefined;
  return date
    .toISOString()
    .slice(0, Number.isInteger(days) ? 10 : 16)
    .replace('T', ' ');
}
