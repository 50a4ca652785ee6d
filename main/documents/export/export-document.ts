import { readFile } from 'node:fs/promises';
import { parse } from 'node:path';
import { isMarkdown } from '../../../shared/file-kinds.ts';
import type { DocFormat } from '../../../shared/records/project-files.ts';
import { chineseStrong } from '../chinese-strong.ts';
import type { HiddenPages } from '../doc-tool-context.ts';
import { renderPdf } from '../render/render-pdf.ts';
import { docExportFormats, type ExportSource } from './doc-export-formats.ts';

const readText = async (file: string) => new TextDecoder().decode(await readFile(file));

export async function exportDocument(
  windows: HiddenPages,
  source: ExportSource,
  format: DocFormat,
): Promise<{ data: Uint8Array; name: string }> {
  if (!docExportFormats(source).includes(format)) throw new Error('BAD_FORMAT');
  const { file, markdown = file } = source;
  const { base, name: title } = parse(file);
  const name = `${title}.${format}`;
  if (format === 'pdf') return { name, data: await renderPdf(windows, await htmlOf(file), { title }) };
  if (format === 'docx') return { name, data: await wordOf(markdown, title) };
  if (format === 'md' && markdown !== file) return { name, data: await readFile(markdown) };
  return { name: base, data: await readFile(file) };
}

async function htmlOf(file: string): Promise<string> {
  const text = await readText(file);
  if (!isMarkdown(file)) return text;
  const { Marked } = await import('marked');
  return new Marked({ extensions: [chineseStrong] }).parse(text);
}

async function wordOf(file: string, untitled: string): Promise<Uint8Array> {
  const [text, { markdownToDocx }] = await Promise.all([
    readText(file),
    import('../word/markdown-to-docx.ts'),
  ]);
  return markdownToDocx(text, /^#[ \t]+(.+)/m.exec(text)?.[1]?.trim() || untitled);
}
