import { escapeXml } from '../../../common/formats/xml-text.ts';
import type { MessageParams } from '../../../shared/messages/translate.ts';
import type { AppMessageKey } from '../../settings/language.ts';

/** What a document looks like, before it is put on a page in the person's language. */
export interface DocumentLook {
  body: string;
  style?: string;
  note?: { key: AppMessageKey; params?: MessageParams };
}

const baseStyle = `
:root{color-scheme:light}
*{box-sizing:border-box}
body{margin:0;padding:16px;background:#f3f4f6;color:#1f2328;font:14px/1.6 -apple-system,"PingFang SC","Microsoft YaHei","Segoe UI",sans-serif}
.page{max-width:860px;margin:0 auto;padding:clamp(20px,6vw,56px);background:#fff;box-shadow:0 1px 3px #0002;overflow-x:auto}
.page>:first-child{margin-top:0}
.page img{max-width:100%}
h1,h2,h3{line-height:1.3}
table{border-collapse:collapse}
td,th{padding:4px 10px;border:1px solid #d0d7de}
pre{margin:0;white-space:pre-wrap;overflow-wrap:anywhere}
pre,code{font:13px/1.6 Menlo,Consolas,monospace}
.note{max-width:860px;margin:0 auto 12px;color:#656d76;font-size:12px}`;

/** Links aim at a new window, which the viewer's frame may not open: a click can't replace the document. */
export function previewPage(body: string, extraStyle = '', note = ''): string {
  const head = `<meta charset="utf-8"><base target="_blank"><style>${baseStyle}${extraStyle}</style>`;
  const remark = note && `<div class="note">${escapeXml(note)}</div>`;
  return `<!doctype html><html><head>${head}</head><body>${remark}${body}</body></html>`;
}
