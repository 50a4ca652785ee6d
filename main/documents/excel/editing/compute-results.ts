import { setPart } from '../../package/change-part.ts';
import { type PackageParts, partText } from '../../package/read-package.ts';
import { ownAttribute } from '../../package/xml-scan.ts';
import { parseCellAddress } from '../cell-address.ts';
import type { CellPlace, CellRange } from '../cell-range.ts';
import { type CellContent, computeFormula } from './compute-formula.ts';
import { formulasOf } from './formulas.ts';
import { isWorksheet, listSheets, workbookPart } from './list-sheets.ts';

/** More than the sums of any sheet need that a person reads. */
const mostReads = 5_000_000;

/**
 * Gives plain sums that lack their results new ones. Spreadsheet programs compute all again, but a viewer, here or on a
 * phone, shows what is stored.
 */
export function computeResults(parts: PackageParts): void {
  // Then a program goes on with what a cell shows, not with what it holds.
  if (/\sfullPrecision=["'](?:0|false)/.test(partText(parts, workbookPart))) return;
  const sheets = listSheets(parts)
    .filter(({ part }) => isWorksheet(part))
    .map(({ name, part }) => ({ name, part, cells: new StoredCells(partText(parts, part)) }));
  let waiting = sheets.flatMap(({ part, cells }) =>
    formulasOf(partText(parts, part))
      .filter(({ at }) => cells.lacksResult(at))
      .map((formula) => ({ ...formula, cells })),
  );
  // Which cells an array will fill is not ours to tell.
  if (waiting.some(({ isArray }) => isArray)) return;

  let reads = 0;
  const readFrom = (own: StoredCells) => (range: CellRange, sheet?: string) => {
    const cells = sheet === undefined ? own : sheets.find(({ name }) => name === sheet)?.cells;
    const contents = reads < mostReads && cells ? cells.in(range) : [Number.NaN];
    reads += contents.length;
    return contents;
  };
  let before: number;
  do {
    before = waiting.length;
    waiting = waiting.filter(({ at, text, cells }) => {
      const result = computeFormula(text, readFrom(cells));
      if (!Number.isNaN(result)) cells.setResult(at, result);
      return Number.isNaN(result);
    });
    // Long chains run down or up a sheet.
    waiting.reverse();
  } while (waiting.length < before);
  for (const { part, cells } of sheets) setPart(parts, part, cells.withResults(partText(parts, part)));
}

const anyCell = /<((?:\w+:)?)c(\s[^<>]*?)(?:\/>|>(.*?)<\/\1c>)/gs;
const emptyResult = /<(?:\w+:)?v(?:\s[^<>]*)?(?:\/>|><\/(?:\w+:)?v>)/;

/** What the cells of a sheet hold, and the results found since. */
class StoredCells {
  private readonly contents = new Map<number, CellContent>();
  private readonly results = new Map<number, number | undefined>();
  private readonly end: CellPlace = { col: 0, row: 0 };

  constructor(sheetXml: string) {
    for (const [, , attributes = '', inner = ''] of sheetXml.matchAll(anyCell)) {
      const cell = `<c${attributes}/>`;
      const at = parseCellAddress(ownAttribute(cell, 'r') ?? '');
      const type = ownAttribute(cell, 't') ?? 'n';
      const value = /<(?:\w+:)?v(?:\s[^<>]*)?>([^<]+)/.exec(inner)?.[1];
      const isFormula = /<(?:\w+:)?f[\s/>]/.test(inner);
      if (isFormula && value === undefined) this.results.set(this.keyOf(at), undefined);
      if (!isFormula && !value && type !== 'inlineStr') continue;
      // Whether truth counts as a number is not the same in all programs.
      const number = type === 'n' ? Number(value) : Number.NaN;
      this.contents.set(this.keyOf(at), /^(?:s|str|inlineStr)$/.test(type) ? 'text' : number);
      this.end.col = Math.max(this.end.col, at.col);
      this.end.row = Math.max(this.end.row, at.row);
    }
  }

  private keyOf({ col, row }: CellPlace): number {
    return row * 16_384 + col;
  }

  lacksResult(at: CellPlace): boolean {
    return this.results.has(this.keyOf(at));
  }

  setResult(at: CellPlace, result: number): void {
    this.results.set(this.keyOf(at), result);
    this.contents.set(this.keyOf(at), result);
  }

  in({ start, end }: CellRange): CellContent[] {
    const found: CellContent[] = [];
    for (let row = start.row; row <= Math.min(end.row, this.end.row); row++)
      for (let col = start.col; col <= Math.min(end.col, this.end.col); col++)
        found.push(this.contents.get(this.keyOf({ col, row })));
    return found;
  }

  withResults(sheetXml: string): string {
    if (this.results.size === 0) return sheetXml;
    return sheetXml.replace(anyCell, (cell: string, prefix: string, attributes: string, inner = '') => {
      const address = ownAttribute(`<c${attributes}/>`, 'r') ?? '';
      const result = this.results.get(this.keyOf(parseCellAddress(address)));
      if (result === undefined) return cell;
      const typeless = attributes.replace(/\st=(["'])\w*\1/, '');
      return `<${prefix}c${typeless}>${inner.replace(emptyResult, '')}<${prefix}v>${result}</${prefix}v></${prefix}c>`;
    });
  }
}
