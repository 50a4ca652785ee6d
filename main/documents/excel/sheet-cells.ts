import { escapeXml } from '../../../common/formats/xml-text.ts';
import { InvalidPackageError } from '../package/read-package.ts';
import { elements, first, ownAttribute } from '../package/xml-scan.ts';
import { columnIndex, columnLetters, parseCellAddress } from './cell-address.ts';
import { type CellValue, toCellValue } from './cell-value.ts';
import { withOwnFormulas } from './formulas.ts';

const inOrder = (items: Map<number, string>) =>
  [...items]
    .sort(([a], [b]) => a - b)
    .map(([, xml]) => xml)
    .join('');

/** The cells of one sheet, counted from 0. What isn't set stays as it is, and so does all else in the sheet. */
export class SheetCells {
  private readonly before: string;
  private readonly after: string;
  /** Of the elements' names, with its colon. */
  private readonly prefix: string;
  private readonly rows = new Map<number, string>();

  constructor(xml: string) {
    const data = first(xml, 'sheetData');
    if (!data) throw new InvalidPackageError();
    const start = xml.indexOf(data);
    // How far the sheet is filled may be left out, and would be outdated.
    this.before = xml.slice(0, start).replace(/<(?:\w+:)?dimension\s[^<>]*\/>/, '');
    this.after = xml.slice(start + data.length);
    this.prefix = /^<(\w+:)/.exec(data)?.[1] ?? '';
    let last = -1;
    for (const row of elements(withOwnFormulas(data), 'row')) {
      last = Number(ownAttribute(row, 'r') ?? last + 2) - 1;
      this.rows.set(last, row);
    }
  }

  set(address: string, value: CellValue): void {
    const { col, row } = this.shownCell(parseCellAddress(address));
    this.fill(row, new Map([[col, value]]));
  }

  /** Below the last row that holds something: forms have empty rows ruled far ahead. */
  append(rows: CellValue[][]): void {
    let next = 0;
    for (const [row, xml] of this.rows)
      if (/<(?:\w+:)?(?:v|f|is)[\s/>]/.test(xml)) next = Math.max(next, row + 1);
    for (const [down, values] of rows.entries()) this.fill(next + down, new Map(values.entries()));
  }

  toString(): string {
    const name = `${this.prefix}sheetData`;
    return `${this.before}<${name}>${inOrder(this.rows)}</${name}>${this.after}`;
  }

  /** Of merged cells only the first is shown. */
  private shownCell(at: { col: number; row: number }): { col: number; row: number } {
    for (const merged of elements(this.after, 'mergeCell')) {
      const [start, end = start] = (ownAttribute(merged, 'ref') ?? 'A1').split(':').map(parseCellAddress);
      if (!start || !end) continue;
      if (at.col >= start.col && at.col <= end.col && at.row >= start.row && at.row <= end.row) return start;
    }
    return at;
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
