import ExcelJS, { type Workbook, type Worksheet } from 'exceljs';
import type { MediaImage } from '../media/load-image.ts';
import { parseCellAddress } from './cell-address.ts';
import { type CellValue, displayWidth, toCellValue } from './cell-value.ts';
import { uniqueSheetName } from './sheet-name.ts';

export interface SheetPicture {
  at: string;
  /** In pixels. */
  width?: number;
  img: MediaImage;
}

export interface NewSheet {
  name: string;
  rows: CellValue[][];
  header?: boolean;
  pictures?: SheetPicture[];
}

const widestColumn = 60;

export async function buildWorkbook(sheets: NewSheet[]): Promise<Buffer> {
  const workbook = new ExcelJS.Workbook();
  workbook.creator = 'Tova';
  workbook.calcProperties.fullCalcOnLoad = true;
  const used = new Set<string>();
  for (const { name, rows, header = true, pictures = [] } of sheets) {
    const sheet = workbook.addWorksheet(uniqueSheetName(name, used));
    addRows(sheet, rows);
    const widths = columnWidths(rows);
    for (const [index, width] of widths.entries()) sheet.getColumn(index + 1).width = width;
    if (header && widths.length > 0) styleHeader(sheet, widths.length);
    placePictures(workbook, sheet, pictures);
  }
  return Buffer.from(await workbook.xlsx.writeBuffer());
}

function addRows(sheet: Worksheet, rows: CellValue[][]): void {
  // The library works out each style object once, which is a third of the writing. A header needs its own.
  const plain = {};
  const wrapped = { alignment: { wrapText: true } };
  for (const values of rows) {
    const row = sheet.addRow(values.map(toCellValue));
    if (row.number === 1) continue;
    const lines = values.map((value) =>
      typeof toCellValue(value) === 'string' ? Math.ceil(displayWidth(value) / widestColumn) : 1,
    );
    row.eachCell((cell, column) => {
      cell.style = (lines[column - 1] ?? 1) > 1 ? wrapped : plain;
    });
    // Not every program makes room for wrapped text by itself. No row can be higher than 409 points.
    const most = Math.max(...lines);
    if (most > 1) row.height = Math.min(409, 17 * most);
  }
}

function columnWidths(rows: CellValue[][]): number[] {
  const widths: number[] = [];
  for (const row of rows) {
    for (const [index, value] of row.entries())
      widths[index] = Math.min(widestColumn, Math.max(widths[index] ?? 8, displayWidth(value) + 2));
  }
  return widths;
}

function styleHeader(sheet: Worksheet, columns: number): void {
  const row = sheet.getRow(1);
  // A font without name and size is drawn differently by each program.
  row.font = { name: 'Calibri', size: 11, bold: true };
  row.eachCell((cell) => {
    cell.fill = { type: 'pattern', pattern: 'solid', fgColor: { argb: 'FFF2F4F7' } };
  });
  sheet.views = [{ state: 'frozen', ySplit: 1 }];
  sheet.autoFilter = { from: { row: 1, column: 1 }, to: { row: 1, column: columns } };
}

function placePictures(workbook: Workbook, sheet: Worksheet, pictures: SheetPicture[]): void {
  for (const { at, img, width = Math.min(640, img.width) } of pictures) {
    const extension = img.ext === 'jpg' ? 'jpeg' : img.ext;
    const image = workbook.addImage({ base64: img.data.toString('base64'), extension });
    sheet.addImage(image, {
      tl: parseCellAddress(at),
      ext: { width, height: (width / img.width) * img.height },
    });
  }
}
