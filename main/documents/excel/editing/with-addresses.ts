import { columnIndex, columnLetters } from '../cell-address.ts';

const unplaced = /<(?:\w+:)?(?:row|c)(?=[\s/>])(?![^<>]*\sr=)/;
const tags = /<(?:\w+:)?(row|c)(?=[\s/>])(?:[^<>]*?\sr=["']([A-Z]*)(\d+)["'])?/g;

/** Rows and cells may leave out where they stand, which is then behind the one before: here each says it. */
export function withAddresses(sheetXml: string): string {
  if (!unplaced.test(sheetXml)) return sheetXml;
  let row = 0;
  let col = -1;
  return sheetXml.replace(tags, (tag: string, name: string, letters?: string, digits?: string) => {
    if (name === 'row') {
      row = digits ? Number(digits) : row + 1;
      col = -1;
      return digits ? tag : `${tag} r="${row}"`;
    }
    col = letters ? columnIndex(letters) : col + 1;
    return letters ? tag : `${tag} r="${columnLetters(col)}${row}"`;
  });
}
