import { join } from 'node:path';
import { extractText, getDocumentProxy } from 'unpdf';

/** PDFs in Chinese, Japanese and Korean may only name their encoding. These are the maps of all that have a name. */
const cMapUrl = `${join(import.meta.dirname, 'character-maps')}/`;

/** The words of each page. */
export async function pdfPages(bytes: Buffer): Promise<string[]> {
  const pdf = await getDocumentProxy(new Uint8Array(bytes), { cMapUrl });
  return (await extractText(pdf)).text;
}
