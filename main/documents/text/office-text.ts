import { stat } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { runApart } from '../../../common/processes/run-apart.ts';
import type { DocKind } from './buffer-to-text.ts';
import type { readText } from './text-program.ts';

const MAX_FILE_BYTES = 30 * 1024 * 1024;

const kinds: DocKind[] = ['docx', 'xlsx', 'pptx', 'pdf'];

/** A workbook with macros reads like any other. */
const docKindOf = (path: string): DocKind | undefined =>
  kinds.find((kind) => extname(path).toLowerCase().replace('.xlsm', '.xlsx') === `.${kind}`);

/** The words of a document; of a very long one, more than any model is given. */
export async function extractText(
  path: string,
  signal?: AbortSignal,
): Promise<{ kind: DocKind; text: string }> {
  const kind = docKindOf(path);
  if (!kind) {
    throw new Error(
      `Unsupported file type "${extname(path) || '(none)'}". Supported: .docx, .xlsx, .pptx, .pdf (old .doc/.xls/.ppt must be re-saved in the new format; text files use read_file).`,
    );
  }
  const file = await stat(path);
  if (!file.isFile()) throw new Error('Not a file');
  if (file.size > MAX_FILE_BYTES)
    throw new Error(`File too large (${Math.round(file.size / 1e6)} MB > 30 MB)`);
  const program = join(import.meta.dirname, 'text-program.ts');
  return { kind, text: await runApart<typeof readText>(program, { path, kind }, signal) };
}
