import { decodeXml } from '../../../../common/formats/xml-text.ts';
import { setPart } from '../../package/change-part.ts';
import { partRelationships } from '../../package/part-relationships.ts';
import { type PackageParts, partText } from '../../package/read-package.ts';
import { elements, ownAttribute } from '../../package/xml-scan.ts';
import { type CellPlace, type CellRange, parseRange } from '../cell-range.ts';
import { type Area, formulaReads, type KnownNames, type KnownTable } from './formula-reads.ts';
import { formulasOf, withoutResults } from './formulas.ts';
import { isWorksheet, listSheets, workbookPart } from './list-sheets.ts';

/**
 * Takes away the stored results that may differ now that these cells have changed, by the part of their sheet, and
 * leaves all others: not every program computes anew, and an old total looks like a right one.
 */
export function dropOutdatedResults(parts: PackageParts, changed: Map<string, CellPlace[]>): void {
  const sheets = listSheets(parts).filter(({ part }) => isWorksheet(part));
  const known = knownNames(parts);
  const differing = new CellSet();
  const outdated = new CellSet();
  for (const { name, part } of sheets)
    for (const at of changed.get(part) ?? []) differing.add(name.toLowerCase(), { start: at, end: at });

  let waiting = sheets.flatMap(({ name, part }) => {
    const sheet = name.toLowerCase();
    return formulasOf(partText(parts, part)).map(({ at, text, fills, isVague }) => ({
      sheet,
      fills,
      reads: isVague ? undefined : formulaReads(text, { sheet, at }, known),
    }));
  });
  let before: number;
  do {
    before = waiting.length;
    waiting = waiting.filter(({ sheet, fills, reads }) => {
      if (reads && !reads.some((area) => differing.touches(area))) return true;
      differing.add(sheet, fills);
      outdated.add(sheet, fills);
      return false;
    });
    // Long chains run down or up a sheet.
    waiting.reverse();
  } while (waiting.length < before);

  for (const { name, part } of sheets)
    if (outdated.has(name.toLowerCase()))
      setPart(
        parts,
        part,
        withoutResults(partText(parts, part), (at) =>
          outdated.touches({ sheet: name.toLowerCase(), range: { start: at, end: at } }),
        ),
      );
}

function knownNames(parts: PackageParts): KnownNames {
  const sheets = listSheets(parts);
  const names: KnownNames['names'] = new Map();
  for (const xml of elements(partText(parts, workbookPart), 'definedName')) {
    const name = (ownAttribute(xml, 'name') ?? '').toLowerCase();
    names.set(name, [...(names.get(name) ?? []), decodeXml(xml.replace(/<[^<>]*>/g, ''))]);
  }
  const tables = sheets.flatMap(({ name, part }) =>
    [...partRelationships(parts, part).values()]
      .filter((target) => target.startsWith('xl/tables/'))
      .map((target): [string, KnownTable] => {
        const xml = partText(parts, target);
        const [table = ''] = elements(xml, 'table');
        const columns = elements(xml, 'tableColumn').map((column) => ownAttribute(column, 'name') ?? '');
        return [
          (ownAttribute(table, 'displayName') ?? '').toLowerCase(),
          {
            sheet: name.toLowerCase(),
            range: parseRange(ownAttribute(table, 'ref') ?? 'A1'),
            columns: columns.map((column) => column.toLowerCase()),
          },
        ];
      }),
  );
  return {
    sheets: new Set(sheets.map(({ name }) => name.toLowerCase())),
    names,
    read: new Map(),
    tables: new Map(tables),
  };
}

/** Rows by column by sheet, since formulas ask for ranges of any size. */
class CellSet {
  private readonly sheets = new Map<string, Map<number, Set<number>>>();

  has(sheet: string): boolean {
    return this.sheets.has(sheet);
  }

  add(sheet: string, { start, end }: CellRange): void {
    const columns = this.sheets.get(sheet) ?? new Map<number, Set<number>>();
    this.sheets.set(sheet, columns);
    for (let col = start.col; col <= end.col; col++) {
      const rows = columns.get(col) ?? new Set<number>();
      columns.set(col, rows);
      for (let row = start.row; row <= end.row; row++) rows.add(row);
    }
  }

  touches({ sheet, range: { start, end } }: Area): boolean {
    for (const [col, rows] of this.sheets.get(sheet) ?? []) {
      if (col < start.col || col > end.col) continue;
      if (rows.size < end.row - start.row) {
        for (const row of rows) if (row >= start.row && row <= end.row) return true;
      } else {
        for (let row = start.row; row <= end.row; row++) if (rows.has(row)) return true;
      }
    }
    return false;
  }
}
