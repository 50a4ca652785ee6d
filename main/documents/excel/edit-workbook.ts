import ExcelJS, { type Workbook, type Worksheet } from 'exceljs';
import { writeZip } from '../../../common/archives/write-zip.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { type PackageParts, readPackage } from '../package/read-package.ts';
import { parseCellAddress } from './cell-address.ts';
import { type CellValue, toCellValue } from './cell-value.ts';
import { withoutForbidden } from './sheet-name.ts';

export type WorkbookOp =
  | { op: 'set'; sheet?: string; cell: string; value: CellValue }
  | { op: 'append'; sheet?: string; rows: CellValue[][] }
  | { op: 'addSheet'; name: string; rows: CellValue[][] };

export interface EditedWorkbook {
  bytes: Buffer;
  changes: number;
  /** The original holds something that the new bytes lack. */
  lossy: boolean;
}

/** What the library neither reads nor writes. */
const droppedPart = /^xl\/(charts|chartsheets|pivotTables|slicers|diagrams|embeddings|externalLinks)\//;
const drawingPart = /^xl\/drawings\/[^/]+\.xml$/;
const holdsShapes = (name: string, data: Buffer) =>
  drawingPart.test(name) && /<(\w+:)?(sp|cxnSp)[ >]/.test(data.toString());

export async function editWorkbook(bytes: Buffer, ops: WorkbookOp[]): Promise<EditedWorkbook> {
  const parts = await readPackage(bytes, 'xlsx');
  const lossy = [...parts].some(([name, data]) => droppedPart.test(name) || holdsShapes(name, data));
  const workbook = await new ExcelJS.Workbook().xlsx.load(
    new Uint8Array(await readable(bytes, parts)).buffer,
  );
  workbook.eachSheet(loosenFormulas);
  let changes = 0;
  for (const op of ops) changes += apply(workbook, op);
  workbook.calcProperties.fullCalcOnLoad = true;
  return { bytes: Buffer.from(await workbook.xlsx.writeBuffer()), changes, lossy };
}

/** Some programs write drawings without the usual prefix, on which the library fails. */
async function readable(bytes: Buffer, parts: PackageParts): Promise<Buffer> {
  const bare = [...parts].filter(([name, data]) => drawingPart.test(name) && data.includes('<wsDr'));
  if (bare.length === 0) return bytes;
  const mended = bare.map(
    ([name, data]) => [name, data.toString().replace(/<(\/?)(\w+[\s/>])/g, '<$1xdr:$2')] as const,
  );
  return writeZip(new Map<string, Buffer | string>([...parts, ...mended]));
}

/**
 * Cells that were filled down share the first one's formula, and would break when that is replaced: each gets its own.
 * The stored results go, since not every program computes anew when asked to, and an old total looks like a right one.
 */
function loosenFormulas(sheet: Worksheet): void {
  const loosened: [ExcelJS.Cell, ExcelJS.CellFormulaValue][] = [];
  sheet.eachRow((row) =>
    row.eachCell((cell) => {
      const { value, formula } = cell;
      if (cell.type !== ExcelJS.ValueType.Formula || typeof value !== 'object' || !value) return;
      const isArray = 'shareType' in value && value.shareType === 'array';
      loosened.push([cell, { ...(isArray && value), formula, result: undefined }]);
    }),
  );
  for (const [cell, value] of loosened) cell.value = value;
}

/** Answers the number of changes. */
function apply(workbook: Workbook, op: WorkbookOp): number {
  switch (op.op) {
    case 'set': {
      const { row, col } = parseCellAddress(op.cell.replaceAll('$', ''));
      findSheet(workbook, op.sheet).getCell(row + 1, col + 1).value = toCellValue(op.value);
      return 1;
    }
    case 'append':
      appendRows(findSheet(workbook, op.sheet), op.rows);
      return op.rows.length;
    case 'addSheet':
      appendRows(workbook.addWorksheet(cutText(withoutForbidden(op.name), 31)), op.rows);
      return 1;
  }
}

/** Below the last row that holds something: forms have empty rows ruled far ahead. */
function appendRows(sheet: Worksheet, rows: CellValue[][]): void {
  let last = sheet.rowCount;
  while (last > 0 && !sheet.findRow(last)?.hasValues) last--;
  for (const [down, row] of rows.entries()) {
    for (const [across, value] of row.entries())
      sheet.getCell(last + down + 1, across + 1).value = toCellValue(value);
  }
}

function findSheet({ worksheets }: Workbook, name?: string): Worksheet {
  const sheet = name ? worksheets.find((each) => each.name === name) : worksheets[0];
  if (sheet) return sheet;
  throw new Error(
    `Sheet not found: ${name ?? ''}. Sheets: ${worksheets.map((each) => each.name).join(', ')}`,
  );
}
