/**
 * The style sheet decides on the paper, so it must also say which way round it lies.
 * Pictures in a row are lines of the body: kept in pairs, they would leave half a page empty.
 */
const printStyle = (landscape: boolean) => `
@page { size: A4${landscape ? ' landscape' : ''}; margin: 16mm 14mm; }
html { print-color-adjust: exact; }
body {
  font-family: -apple-system, "PingFang SC", "Hiragino Sans GB", "Microsoft YaHei", "Noto Sans CJK SC", "Segoe UI", Arial, sans-serif;
  font-size: 11pt; line-height: 1.6; color: #1f2328; margin: 0; orphans: 1; widows: 1;
}
p, li { orphans: 2; widows: 2; }
h1 { font-size: 20pt; margin: 0 0 12pt; }
h2 { font-size: 15pt; margin: 18pt 0 8pt; }
h3 { font-size: 12.5pt; margin: 14pt 0 6pt; }
h1, h2, h3 { break-after: avoid; }
table { border-collapse: collapse; width: calc(100% - 1px); margin: 8pt 0; font-size: 10pt; break-inside: auto; }
tr { break-inside: avoid; }
th, td { border: 1px solid #d0d7de; padding: 5pt 7pt; text-align: left; vertical-align: top; }
th { background: #f3f5f7; }
img { max-width: 100%; }
code, pre { font-family: Menlo, Consolas, monospace; font-size: 9.5pt; }
pre { background: #f6f8fa; padding: 8pt; border-radius: 4pt; white-space: pre-wrap; }
`;

const htmlTag = /<html(\s[^>]*)?>/i;
const headTag = /<head(\s[^>]*)?>/i;

/** A whole document with the print style first in its head, so that its own styles win. */
export function wrapPrintHtml(html: string, title = '', landscape = false): string {
  const start = `<meta charset="utf-8"><style>${printStyle(landscape)}</style>`;
  if (!htmlTag.test(html)) {
    const head = `${start}<title>${title.replace(/[<&>]/g, '')}</title>`;
    return `<!doctype html><html><head>${head}</head><body>${html}</body></html>`;
  }
  return headTag.test(html)
    ? html.replace(headTag, `$&${start}`)
    : html.replace(htmlTag, `$&<head>${start}</head>`);
}
