import { decodeText } from '../../../common/formats/decode-text.ts';
import { escapeXml } from '../../../common/formats/xml-text.ts';
import { chineseStrong } from '../chinese-strong.ts';
import { readPackage } from '../package/read-package.ts';
import type { DocumentLook } from './preview-page.ts';

const wordStyle = `
h1{font-size:26px}h2{font-size:21px}h3{font-size:17px}
table{margin:8px 0}p{margin:0 0 8px}:is(td,th)>p:last-child{margin:0}th{background:#f3f5f7;text-align:left}`;
const markdownStyle = `
h1,h2{padding-bottom:6px;border-bottom:1px solid #e5e7eb}
code{padding:1px 5px;border-radius:4px;background:#f3f5f7}
pre{margin:12px 0}pre code{display:block;padding:12px}
th{background:#f3f5f7}th:not([align]){text-align:left}
blockquote{margin:12px 0;padding-left:12px;border-left:3px solid #d0d7de;color:#656d76}`;

const onSheet = (html: string) => `<div class="page">${html}</div>`;

export async function documentLook(bytes: Buffer, ext: string): Promise<DocumentLook> {
  if (ext === 'docx') return wordLook(bytes);
  if (ext === 'pptx') return (await import('./slides/presentation-preview.ts')).presentationPreview(bytes);
  if (/^(xls[xm]?|csv)$/.test(ext))
    return (await import('./spreadsheet-preview.ts')).spreadsheetPreview(bytes, ext);
  const text = decodeText(bytes);
  if (ext === 'md' || ext === 'markdown') return markdownLook(text);
  return { body: onSheet(`<pre>${escapeXml(ext === 'json' ? indented(text) : text)}</pre>`) };
}

async function wordLook(buffer: Buffer): Promise<DocumentLook> {
  const [{ default: mammoth }] = await Promise.all([import('mammoth'), readPackage(buffer, 'docx')]);
  const { value } = await mammoth.convertToHtml(
    { buffer },
    { styleMap: ["p[style-name='Title'] => h1:fresh"] },
  );
  return { body: onSheet(value), style: wordStyle, note: { key: 'file.wordNote' } };
}

/** Tags stay text. They are escaped as they are drawn, or those in code would be escaped twice. */
async function markdownLook(markdown: string): Promise<DocumentLook> {
  const { Marked } = await import('marked');
  const withoutTags = new Marked({
    extensions: [chineseStrong],
    tokenizer: { html: () => undefined, tag: () => undefined },
  });
  return { body: onSheet(await withoutTags.parse(markdown)), style: markdownStyle };
}

/** Numbers stay as they are written: a long one would come out as another. */
function indented(json: string): string {
  const asWritten = (_: string, value: unknown, { source }: { source?: string }) =>
    typeof value === 'number' && source ? JSON.rawJSON(source) : value;
  try {
    return JSON.stringify(JSON.parse(json, asWritten), null, 2);
  } catch {
    return json;
  }
}
