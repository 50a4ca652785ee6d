/** A program of its own: sends the words of one document to its parent and ends. */
import { readFile } from 'node:fs/promises';
import { serveParent } from '../../../common/processes/run-apart.ts';
import { bufferToText } from '../../documents/text/buffer-to-text.ts';
import { attachmentTextLimit, plainText } from './plain-text.ts';

export interface DocumentText {
  text: string;
  pages?: number;
}

const readers = {
  async pdf(bytes: Buffer): Promise<DocumentText> {
    const { pdfPages } = await import('../../documents/text/pdf-text.ts');
    const pages = await pdfPages(bytes);
    return { text: pages.join('\n'), pages: pages.length };
  },
  docx: async (bytes: Buffer): Promise<DocumentText> => ({ text: await bufferToText(bytes, 'docx') }),
  pptx: async (bytes: Buffer): Promise<DocumentText> => ({ text: await bufferToText(bytes, 'pptx') }),
  async sheet(bytes: Buffer): Promise<DocumentText> {
    const [{ utils }, { readWorkbook }] = await Promise.all([
      import('@e965/xlsx'),
      import('../../documents/excel/read-workbook.ts'),
    ]);
    const { SheetNames, Sheets } = await readWorkbook(bytes, { plain: true });
    const sheets = SheetNames.map((name) => `## ${name}\n${utils.sheet_to_csv(Sheets[name] ?? {})}`);
    return { text: sheets.join('\n\n') };
  },
};

export async function readAttachment({
  kind,
  file,
}: {
  kind: keyof typeof readers;
  file: string;
}): Promise<DocumentText> {
  const { text, pages } = await readers[kind](await readFile(file));
  // Enough for the parent to see that there is more.
  return { text: plainText(text).slice(0, attachmentTextLimit * 2), pages };
}

serveParent(readAttachment);
