import { readFile, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { runApart } from '../../../common/run-apart.ts';
import type { FilePreview } from '../../../shared/records/project-files.ts';
import { AppError } from '../../operations/errors.ts';
import { appText } from '../../settings/language.ts';
import type { lookOfFile } from './preview-builder.ts';
import { previewPage } from './preview-page.ts';

const binaryTypes = new Map(
  Object.entries({
    pdf: 'application/pdf',
    png: 'image/png',
    jpg: 'image/jpeg',
    jpeg: 'image/jpeg',
    gif: 'image/gif',
    webp: 'image/webp',
    svg: 'image/svg+xml',
    mp4: 'video/mp4',
    mov: 'video/quicktime',
    webm: 'video/webm',
    mp3: 'audio/mpeg',
    wav: 'audio/wav',
    m4a: 'audio/mp4',
  }),
);
const builtPattern = /^(docx|xls[xm]?|csv|pptx|md|markdown|txt|log|json|ya?ml|xml|ini|toml)$/;
const mostBytes = { binary: 50 * 1024 * 1024, built: 20 * 1024 * 1024 };

/** What the window shows for a file. */
export async function previewFile(file: string): Promise<FilePreview> {
  const ext = extname(file).slice(1).toLowerCase();
  if (ext === 'html' || ext === 'htm') return { kind: 'page' };
  const mime = binaryTypes.get(ext);
  if (!mime && !builtPattern.test(ext)) return { kind: 'none', reason: 'type' };
  const { size } = await stat(file);
  if (size > mostBytes[mime ? 'binary' : 'built']) return { kind: 'none', reason: 'size' };
  if (mime) return { kind: 'binary', mime, data: await readFile(file) };
  return { kind: 'html', html: await renderPreviewHtml(file, ext) };
}

async function renderPreviewHtml(file: string, ext: string): Promise<string> {
  try {
    const builder = join(import.meta.dirname, 'preview-builder.ts');
    const { body, style, note } = await runApart<typeof lookOfFile>(builder, { file, ext });
    return previewPage(body, style, note && appText(note.key, note.params));
  } catch (error) {
    console.warn(`[documents] A ${ext} file could not be shown:`, error);
    throw new AppError('file.unreadable');
  }
}
