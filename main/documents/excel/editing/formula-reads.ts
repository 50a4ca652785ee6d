import { type CellPlace, type CellRange, parseRange } from '../cell-range.ts';
import { cellNames } from './formulas.ts';

/** Cells of one sheet, which goes by its name in lower case. */
export interface Area {
  sheet: string;
  range: CellRange;
}

/** What formulas can name in a workbook. All keys are in lower case. */
export interface KnownNames {
  sheets: Set<string>;
  /** The formulas behind each defined name, of which every sheet can have its own. */
  names: Map<string, string[]>;
  /** What has been found out about them. */
  read: Map<string, Area[] | undefined>;
  tables: Map<string, KnownTable>;
}

export interface KnownTable extends Area {
  columns: string[];
}

/** Their results change by themselves, or with cells that the formula doesn't name. */
const unforeseeable =
  /^(NOW|TODAY|RAND|RANDBETWEEN|RANDARRAY|OFFSET|INDIRECT|CELL|INFO|SHEETS?|EVALUATE|RTD|GET\..*)$/i;

const letter = String.raw`[\p{L}\p{M}\p{N}_.\\?]`;
const parts = new RegExp(
  [
    '"[^"]*"',
    String.raw`#(?:REF!|DIV\/0!|VALUE!|NUM!|NULL!|N\/A|NAME\?)`,
    String.raw`(?:(?<sheet>'(?:[^']|'')+'|(?:\[\d+\])?${letter}*(?::${letter}+)?)!)?(?:` +
      `(?<cells>${cellNames})` +
      String.raw`|(?<name>(?!\d)${letter}+)(?<columns>\[(?:[^[\]]|\[[^\]]*\])*\])?(?<call>\()?)`,
    String.raw`\d+(?:\.\d*)?(?:E[+-]?\d+)?|\.\d+(?:E[+-]?\d+)?`,
  ].join('|'),
  'gu',
);

/** The cells that a formula reads, or nothing where only a program that computes it could tell. */
export function formulaReads(
  formula: string,
  /** Where it stands; what a name stands for is the same everywhere. */
  place: { sheet: string; at: CellPlace } | undefined,
  known: KnownNames,
): Area[] | undefined {
  const found: (Area[] | undefined)[] = [];
  const rest = formula.replace(parts, (...match) => {
    const { sheet, cells, name, columns, call } = match.at(-1) as Record<string, string | undefined>;
    const from = sheet?.replace(/^'|'$/g, '').replaceAll("''", "'").toLowerCase();
    // Another workbook doesn't change with this one.
    if (from && /^\[[1-9]/.test(from)) return '';
    if (cells) found.push(cellsNamed(cells, from ?? place?.sheet, Boolean(place), known));
    else if (name && call) found.push(readByFunction(name, known));
    else if (name) found.push(readByName(name.toLowerCase(), columns, place?.at.row, known));
    return '';
  });
  // What is left are signs between the parts. Any other makes cells of results, as a range between two of them.
  if (!/^[\s+\-*/^&=<>(),;{}%@]*$/.test(rest)) return undefined;
  return found.every((areas) => areas !== undefined) ? found.flat() : undefined;
}

function cellsNamed(
  cells: string,
  sheet: string | undefined,
  isRelativeKnown: boolean,
  { sheets }: KnownNames,
): Area[] | undefined {
  const isFixed = cells.split('$').length > (cells.match(/[A-Z]+|\d+/g) ?? []).length;
  if (!sheet || !sheets.has(sheet) || !(isFixed || isRelativeKnown)) return undefined;
  return [{ sheet, range: parseRange(cells) }];
}

/** A function of the workbook's own is a name that stands for a formula. */
function readByFunction(name: string, known: KnownNames): Area[] | undefined {
  if (unforeseeable.test(name.replace(/^(?:_xl\w+\.)+/i, ''))) return undefined;
  return known.names.has(name.toLowerCase())
    ? readByName(name.toLowerCase(), undefined, undefined, known)
    : [];
}

function readByName(
  name: string,
  columns: string | undefined,
  row: number | undefined,
  known: KnownNames,
): Area[] | undefined {
  // The values that a formula names for itself begin like this.
  if (/^(?:true|false|_xlpm\..*)$/.test(name)) return [];
  const table = known.tables.get(name);
  if (table) return [tableArea(table, columns, row)];
  const formulas = known.names.get(name);
  if (!formulas) return undefined;
  if (known.read.has(name)) return known.read.get(name);
  // Names can go round in a circle.
  known.read.set(name, undefined);
  const read = formulas.map((formula) => formulaReads(formula, undefined, known));
  const areas = read.every((each) => each !== undefined) ? read.flat() : undefined;
  known.read.set(name, areas);
  return areas;
}

/** As in `[Price]`, `[[#This Row],[Price]]` and `[[From]:[To]]`. */
function tableArea(
  { sheet, range, columns }: KnownTable,
  named: string | undefined,
  row: number | undefined,
): Area {
  const items = Array.from(named?.matchAll(/\[((?:'.|[^'[\]])+)\]/g) ?? [], ([, item = '']) => item);
  const places = items
    .filter((item) => !item.startsWith('#'))
    .map((item) => columns.indexOf(item.replace(/'(.)/g, '$1').toLowerCase()));
  const [first, last] =
    places.length > 0 && !places.includes(-1)
      ? [Math.min(...places), Math.max(...places)]
      : [0, columns.length - 1];
  const isThisRow = items.includes('#This Row') && row !== undefined;
  return {
    sheet,
    range: {
      start: { col: range.start.col + first, row: isThisRow ? row : range.start.row },
      end: { col: range.start.col + last, row: isThisRow ? row : range.end.row },
    },
  };
}
