/** The edges of a sheet, counted from 0. */
export const lastColumn = 16_383;
export const lastRow = 1_048_575;

/** A is 0, AA is 26. */
export const columnIndex = (letters: string): number =>
  [...letters.toUpperCase()].reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) - 1;

/** 0 is A, 26 is AA. */
export const columnLetters = (index: number): string =>
  (index > 25 ? columnLetters(Math.floor(index / 26) - 1) : '') + String.fromCharCode(65 + (index % 26));

/** Both counted from 0. */
export function parseCellAddress(address: string): { col: number; row: number } {
  const [, letters = '', digits] = /^([a-z]+)(\d+)$/i.exec(address.trim()) ?? [];
  const [col, row] = [columnIndex(letters), Number(digits) - 1];
  if (!(col <= lastColumn && row >= 0 && row <= lastRow)) throw new Error(`Bad cell address: ${address}`);
  return { col, row };
}
