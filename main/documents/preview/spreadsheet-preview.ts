import { type Range, utils, type WorkSheet } from '@e965/xlsx';
import { decodeText } from '../../../common/formats/decode-text.ts';
import { escapeXml } from '../../../common/formats/xml-text.ts';
import { displayWidth } from '../excel/cell-value.ts';
import { readWorkbook } from '../excel/read-workbook.ts';
import { readPackage } from '../package/read-package.ts';
import { pictureTag } from './picture-tag.ts';
import type { DocumentLook } from './preview-page.ts';

const most = { rows: 1000, cols: 60 };
const mostPictures = 20;
const picturePattern = /^xl\/media\/[^/]+\.(png|jpe?g|gif)$/i;

const sheetStyle = `
.note{margin-left:0}
.tabs>input{position:absolute;opacity:0}
.tabs>label{display:inline-block;padding:5px 14px;border-radius:6px 6px 0 0;color:#57606a;cursor:pointer}
.tabs>input:focus-visible+label{outline:2px solid #2f6feb;outline-offset:-2px}
.sheet{display:none}
table{background:#fff}
td{white-space:nowrap;font-variant-numeric:tabular-nums}td.n{text-align:right}td.long{min-width:20em;white-space:normal}
tr:first-child td{background:#f6f8fa;font-weight:600}
.pics img{display:block;max-width:100%;margin-top:16px}`;
const tabStyle = (i: number) =>
  `#s${i}:checked~.s${i}{display:block}#s${i}:checked+label{background:#fff;color:inherit;font-weight:600}`;

export async function spreadsheetPreview(bytes: Buffer, ext: string): Promise<DocumentLook> {
  // The reader goes by content, not by name.
  const isPackage = ext.startsWith('xls') && (ext !== 'xls' || bytes.toString('latin1', 0, 2) === 'PK');
  const parts = isPackage ? [...(await readPackage(bytes, 'xlsx', (name) => picturePattern.test(name)))] : [];
  const { SheetNames, Sheets } = await readWorkbook(ext === 'csv' ? decodeText(bytes) : bytes);
  const sheets = SheetNames.flatMap((name) => {
    const sheet = Sheets[name];
    return sheet?.['!ref'] ? [{ name, ...sheetTable(sheet, utils.decode_range(sheet['!ref'])) }] : [];
  });
  const tabs = sheets.map(({ name }, i) => {
    const label = sheets.length > 1 ? `<label for="s${i}">${escapeXml(name)}</label>` : '';
    return `<input type="radio" name="t" id="s${i}"${i === 0 ? ' checked' : ''}>${label}`;
  });
  const tables = sheets.map(({ table }, i) => `<div class="sheet s${i}">${table}</div>`);
  const pictures = parts
    .filter(([name]) => picturePattern.test(name))
    .slice(0, mostPictures)
    .map(([name, picture]) => pictureTag(name, picture))
    .join('');
  return {
    body: `<div class="tabs">${[...tabs, ...tables].join('')}</div>${pictures && `<div class="pics">${pictures}</div>`}`,
    style: sheetStyle + sheets.map((_, i) => tabStyle(i)).join(''),
    note: sheets.some(({ truncated }) => truncated) ? { key: 'file.sheetCutNote', params: most } : undefined,
  };
}

const from = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, i) => first + i);

function sheetTable(sheet: WorkSheet, { s: start, e: end }: Range) {
  const last = { r: Math.min(end.r, start.r + most.rows - 1), c: Math.min(end.c, start.c + most.cols - 1) };
  const rows = from(start.r, last.r).map((r) => {
    const merges = sheet['!merges']?.filter(({ s, e }) => s.r <= r && r <= e.r);
    const cells = from(start.c, last.c).map((c) => {
      const merge = merges?.find(({ s, e }) => s.c <= c && c <= e.c);
      if (merge && (merge.s.r !== r || merge.s.c !== c)) return '';
      const span = merge ? ` rowspan="${merge.e.r - r + 1}" colspan="${merge.e.c - c + 1}"` : '';
      const cell = sheet['!data']?.[r]?.[c];
      const text = cell?.w ?? '';
      const kind = cell?.t === 'n' ? ' class="n"' : displayWidth(text) > 40 ? ' class="long"' : '';
      return `<td${span}${kind}>${escapeXml(text)}</td>`;
    });
    return `<tr>${cells.join('')}</tr>`;
  });
  return { table: `<table>${rows.join('')}</table>`, truncated: last.r < end.r || last.c < end.c };
}
