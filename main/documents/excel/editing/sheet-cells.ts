import { escapeXml } from '../../../../common/formats/xml-text.ts';
import { InvalidPackageError } from '../../package/read-package.ts';
import { elements, first, ownAttribute } from '../../package/xml-scan.ts';
import { columnIndex, columnLetters, parseCellAddress } from '../cell-address.ts';
import { type CellValue, toCellValue } from '../cell-value.ts';
import { withOwnFormulas } from './formulas.ts';

const inOrder = (items: Map<number, string>) =>
  [...items]
    .sort(([a], [b]) => a - b)
    .map(([, xml]) => xml)
    .join('');

interface Range {
  start: { col: number; row: number };
  end: { col: number; row: number };
}

function rangeOf(ref: string): Range {
  const [first = '', last = first] = ref.split(':');
  return { start: parseCellAddress(first), end: parseCellAddress(last) };
}

const holds = ({ start, end }: Range, { col, row }: Range['start']) =>
  col >= start.col && col <= end.col && row >= start.row && row <= end.row;

/** The cells of one sheet, counted from 0. What isn't set stays as it is, and so does all else in the sheet. */
export class SheetCells {
  private readonly before: string;
  private readonly after: string;
  /** Of the elements' names, with its colon. */
  private readonly prefix: string;
  private readonly rows = new Map<number, string>();
  private readonly merged: Range[];
  /** What one formula fills by itself, in Excel an array or a data table. */
  private readonly filled: Range[];

  constructor(xml: string) {
    const data = first(xml, 'sheetData');
    if (!data) throw new InvalidPackageError();
    const start = xml.indexOf(data);
    // How far the sheet is filled may be left out, and would be outdated.
    this.before = xml.slice(0, start).replace(/<(?:\w+:)?dimension\s[^<>]*\/>/, '');
    this.after = xml.slice(start + data.length);
    this.prefix = /^<(\w+:)/.exec(data)?.[1] ?? '';
    this.merged = elements(this.after, 'mergeCell').map((cell) => rangeOf(ownAttribute(cell, 'ref') ?? 'A1'));
    const own = withOwnFormulas(data);
    this.filled = [...own.matchAll(/<(?:\w+:)?f\s[^<>]*?\bref=["']([^"']+)/g)].map(([, ref = '']) =>
      rangeOf(ref),
    );
    let last = -1;
    for (const row of elements(own, 'row')) {
      last = Number(ownAttribute(row, 'r') ?? last + 2) - 1;
      this.rows.set(last, row);
    }
  }

  set(address: string, value: CellValue): void {
    const asked = parseCellAddress(address);
    // Of merged cells only the first is shown.
    const at = this.merged.find((range) => holds(range, asked))?.start ?? asked;
    this.clearFilled(at);
    this.fill(at.row, new Map([[at.col, value]]));
  }

  /** Below the last row that holds something: forms have empty rows ruled far ahead. */
  append(rows: CellValue[][]): void {
    let next = 0;
    for (const [row, xml] of this.rows)
      if (/<(?:\w+:)?(?:v|f|is)[\s/>]/.test(xml)) next = Math.max(next, row + 1);
    for (const { start, end } of this.merged) if (start.row < next) next = Math.max(next, end.row + 1);
    for (const [down, values] of rows.entries()) this.fill(next + down, new Map(values.entries()));
  }

  toString(): string {
    const name = `${this.prefix}sheetData`;
    return `${this.before}<${name}>${inOrder(this.rows)}</${name}>${this.after}`;
  }

  /** With its formula, all that this has filled goes. In any other of these cells a value would be computed away. */
  private clearFilled(at: Range['start']): void {
    const range = this.filled.find((each) => holds(each, at));
    if (!range) return;
    const { start, end } = range;
    const source = `${columnLetters(start.col)}${start.row + 1}`;
    if (at.col !== start.col || at.row !== start.row)
      throw new Error(
        `${columnLetters(at.col)}${at.row + 1} is filled by the formula in ${source}. Change that one.`,
      );
    this.filled.splice(this.filled.indexOf(range), 1);
    const columns = Array.from({ length: end.col - start.col + 1 }, (_, right) => start.col + right);
    for (let row = start.row; row <= end.row; row++)
      this.fill(row, new Map(columns.map((col) => [col, null])));
  }

  private fill(row: number, values: Map<number, CellValue>): void {
    const name = `${this.prefix}row`;
    const line = this.rows.get(row) ?? `<${name} r="${row + 1}"/>`;
    const cells = new Map<number, string>();
    let last = -1;
    for (const cell of elements(line, 'c')) {
      const letters = /^[A-Z]+/.exec(ownAttribute(cell, 'r') ?? '')?.[0];
      last = letters ? columnIndex(letters) : last + 1;
      cells.set(last, cell);
    }
    for (const [column, value] of values) {
      const style =
        ownAttribute(cells.get(column) ?? '', 's') ?? ownAttribute(line, 's') ?? this.styleOf(column);
      cells.set(column, this.cell(`${columnLetters(column)}${row + 1}`, style, value));
    }
    // Its width in cells may be left out, and would be outdated.
    const start = /^<[^<>]*?(?=\/?>)/.exec(line)?.[0].replace(/\sspans="[^"]*"/, '');
    this.rows.set(row, `${start}>${inOrder(cells)}</${name}>`);
  }

  private styleOf(column: number): string | undefined {
    const covers = (xml: string) =>
      Number(ownAttribute(xml, 'min')) <= column + 1 && Number(ownAttribute(xml, 'max')) > column;
    return ownAttribute(elements(this.before, 'col').find(covers) ?? '', 'style');
  }

  private cell(address: string, style: string | undefined, given: CellValue): string {
    const value = toCellValue(given);
    const start = `<${this.prefix}c r="${address}"${style ? ` s="${style}"` : ''}`;
    const element = (name: string, content: string) => {
      const whole = this.prefix + name;
      return `<${whole}>${content}</${whole}>`;
    };
    const end = `</${this.prefix}c>`;
    if (value === null) return `${start}/>`;
    if (typeof value === 'object') return `${start}>${element('f', escapeXml(value.formula))}${end}`;
    if (typeof value === 'number') return `${start}>${element('v', String(value))}${end}`;
    if (typeof value === 'boolean') return `${start} t="b">${element('v', value ? '1' : '0')}${end}`;
    const text = `<${this.prefix}t xml:space="preserve">${escapeXml(value)}</${this.prefix}t>`;
    return `${start} t="inlineStr">${element('is', text)}${end}`;
  }
}
