import { type CellRange, parseRange } from '../cell-range.ts';
import { cellNames } from './formulas.ts';

/** A cell without anything is undefined, and NaN one that isn't known. */
export type CellContent = number | 'text' | undefined;

/** The contents of these cells. Without a sheet it is the formula's own. */
export type ReadCells = (range: CellRange, sheet?: string) => CellContent[];

const total = (numbers: number[]) => numbers.reduce((sum, number) => sum + number, 0);

/** Of the numbers in their arguments; texts and free cells don't count. */
const functions: Record<string, (numbers: number[]) => number> = {
  SUM: total,
  AVERAGE: (numbers) => total(numbers) / numbers.length,
  COUNT: (numbers) => numbers.length + 0 * total(numbers), // unknown as soon as one of them is
  MAX: (numbers) => numbers.reduce((most, number) => Math.max(most, number), numbers[0] ?? 0),
  MIN: (numbers) => numbers.reduce((least, number) => Math.min(least, number), numbers[0] ?? 0),
};

const known = (number: number) => (Number.isFinite(number) ? number : Number.NaN);

/** As spreadsheet programs do it: what is left of two equal numbers by their last digits is nothing. */
function plus(a: number, b: number): number {
  const sum = a + b;
  return Math.abs(sum) < Math.abs(a) * 1e-15 ? 0 : sum;
}

const sheet = String.raw`(?:(?:'((?:[^']|'')+)'|([\p{L}_][\p{L}\p{N}_.]*))!)?`;
const reference = new RegExp(`^${sheet}(${cellNames})`, 'u');
const wholeArgument = new RegExp(`^${sheet}(${cellNames})(?=\\s*[,)])`, 'u');

/** The result of a plain sum as most totals are, and NaN for all else: that is left to spreadsheet programs. */
export function computeFormula(formula: string, read: ReadCells): number {
  let rest = formula.trim();
  const take = (pattern: RegExp) => {
    const found = pattern.exec(rest);
    if (found) rest = rest.slice(found[0].length).trimStart();
    return found;
  };
  const contents = ([, quoted, plain, cells = '']: RegExpExecArray) =>
    read(parseRange(cells), quoted?.replaceAll("''", "'") ?? plain);

  function sum(): number {
    let result = product();
    for (let sign = take(/^[+-]/); sign; sign = take(/^[+-]/)) {
      const next = product();
      result = known(plus(result, sign[0] === '-' ? -next : next));
    }
    return result;
  }
  function product(): number {
    let result = factor();
    for (let sign = take(/^[*/]/); sign; sign = take(/^[*/]/)) {
      const next = factor();
      result = known(sign[0] === '*' ? result * next : result / next);
    }
    return result;
  }
  function factor(): number {
    if (take(/^-/)) return -factor();
    const number = take(/^(?:\d+(?:\.\d*)?|\.\d+)(?![\d:.E])/);
    const value = number ? Number(number[0]) : (inBrackets() ?? ofFunction() ?? ofCell());
    return take(/^%/) ? value / 100 : value;
  }
  function inBrackets(): number | undefined {
    if (!take(/^\(/)) return undefined;
    const result = sum();
    return take(/^\)/) ? result : Number.NaN;
  }
  function ofFunction(): number | undefined {
    const name = take(/^([A-Z]+)\(/)?.[1];
    if (!name) return undefined;
    const numbers: number[] = [];
    do {
      // Cells in brackets of their own are still cells, of which a free one doesn't count.
      if (/^\([^-+*/%]*\)\s*[,)]/.test(rest)) return Number.NaN;
      const cells = take(wholeArgument);
      if (cells) for (const content of contents(cells)) typeof content === 'number' && numbers.push(content);
      else numbers.push(sum());
    } while (take(/^,/));
    return take(/^\)/) ? known(functions[name]?.(numbers) ?? Number.NaN) : Number.NaN;
  }
  function ofCell(): number {
    const cells = take(reference);
    const [content = 0, ...more] = cells ? contents(cells) : [Number.NaN];
    return content === 'text' || more.length > 0 ? Number.NaN : content;
  }

  const result = sum();
  return rest ? Number.NaN : result;
}
