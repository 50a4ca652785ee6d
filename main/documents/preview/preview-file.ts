import { readFile, stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { contentTypeOf } from '../../../common/files/names/content-type.ts';
import { runApart } from '../../../common/processes/run-apart.ts';
import { isPage, previewKind } from '../../../shared/file-kinds.ts';
import type { FilePreview } from '../../../shared/records/project-files.ts';
import { AppError } from '../../operations/errors.ts';
import { appText } from '../../settings/language.ts';
import type { lookOfFile } from './preview-builder.ts';
import { previewPage } from './preview-page.ts';

const mostBytes = { binary: 50 * 1024 * 1024, html: 20 * 1024 * 1024 };

/** What the window shows for a file. */
export async function previewFile(file: string): Promise<FilePreview> {
  const kind = previewKind(file);
  if (kind === 'none') return { kind, reason: 'type' };
  if (isPage(file)) return { kind: 'page' };
  if ((await stat(file)).size > mostBytes[kind]) return { kind: 'none', reason: 'size' };
  if (kind === 'binary') return { kind, mime: contentTypeOf(file), data: await readFile(file) };
  return { kind, html: await renderPreviewHtml(file, extname(file).slice(1).toLowerCase()) };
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
