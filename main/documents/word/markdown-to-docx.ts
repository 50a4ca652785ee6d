import { Document, Packer } from 'docx';
import { writableInXml } from '../../../common/formats/xml-text.ts';
import { blocks, listIndent, numberingName } from './blocks.ts';
import { readMarkdown } from './read-markdown.ts';
import type { WritingOptions } from './writing.ts';

const docFonts = { ascii: 'Calibri', hAnsi: 'Calibri', eastAsia: 'Microsoft YaHei' };

/** A heading has air above it, stays on the page of its text and shows in the outline. */
const heading = (outlineLevel: number, size: number, before: number) => ({
  run: { size, bold: true, color: '1F2328' },
  paragraph: { outlineLevel, keepNext: true, spacing: { before, after: 120 } },
});

const styles = {
  default: {
    document: { run: { font: docFonts, size: 22 } },
    heading1: heading(0, 36, 320),
    heading2: heading(1, 28, 280),
    heading3: heading(2, 24, 200),
    heading4: heading(3, 22, 160),
  },
};

const numberedLevel = (level: number) =>
  ({
    level,
    format: 'decimal',
    text: `%${level + 1}.`,
    alignment: 'start',
    style: { paragraph: { indent: listIndent(level) } },
  }) as const;

export async function markdownToDocx(
  markdown: string,
  title = '',
  options: WritingOptions = {},
): Promise<Buffer> {
  const document = new Document({
    title: writableInXml(title),
    creator: 'Tova',
    styles,
    numbering: { config: [{ reference: numberingName, levels: [0, 1].map(numberedLevel) }] },
    sections: [{ children: blocks(readMarkdown(markdown), { ...options, lists: 0 }) }],
  });
  return Packer.toBuffer(document);
}
