import { decodeXml } from '../../../common/formats/xml-text.ts';
import {
  numberedParts,
  type PackageKind,
  type PackageParts,
  partText,
  readPackage,
  slidePart,
} from '../package/read-package.ts';

export type DocKind = PackageKind | 'pdf';

export async function bufferToText(bytes: Buffer, kind: DocKind): Promise<string> {
  switch (kind) {
    case 'pdf':
      return pdfText(bytes);
    case 'docx':
      return wordText(shownXml(await readPackage(bytes, kind, () => false), 'word/document.xml'));
    case 'pptx':
      return presentationText(await readPackage(bytes, kind, (name) => slidePart.test(name)));
    case 'xlsx':
      await readPackage(bytes, kind, () => false);
      return (await import('./workbook-text.ts')).workbookText(bytes);
  }
}

async function pdfText(bytes: Buffer): Promise<string> {
  const { pdfPages } = await import('./pdf-text.ts');
  const pages = await pdfPages(bytes);
  return pages.map((page, index) => `--- page ${index + 1} ---\n${page}`).join('\n\n');
}

const tidy = (text: string) =>
  text
    .replace(/(?<![ \t])[ \t]+\n/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();

/** What newer programs show, and not once more what is there for older ones. */
const shownXml = (parts: PackageParts, name: string) =>
  partText(parts, name).replace(/<mc:Fallback[\s>].*?<\/mc:Fallback>/gs, '');

const wordItems = /<w:t(?:\s[^<>]*)?>([^<]*)|<w:tab\/>|<w:br\/>|<w:tc[ >]|<\/w:(?:tc|tr|p)>/g;

/** A table's row reads as one line, its cells parted by bars. */
function wordText(xml: string): string {
  const lines: string[] = [];
  let line = '';
  let cellDepth = 0;
  const endLine = (text: string) => {
    lines.push(text);
    line = '';
  };
  for (const [item, words] of xml.matchAll(wordItems)) {
    if (words !== undefined) line += decodeXml(words);
    else if (item === '<w:tab/>') line += '\t';
    else if (item.startsWith('<w:tc')) cellDepth++;
    else if (item === '</w:tc>') {
      cellDepth = Math.max(0, cellDepth - 1);
      line = `${line.trimEnd()} | `;
    } else if (item === '</w:tr>') endLine(line.replace(/ \| $/, ''));
    else if (item === '</w:p>' && cellDepth > 0) line += ' ';
    else endLine(line);
  }
  return tidy([...lines, line].join('\n'));
}

function presentationText(parts: PackageParts): string {
  const slides = numberedParts(parts, slidePart).map((name) => slideText(shownXml(parts, name)));
  return slides.map((text, index) => `## 第 ${index + 1} 页\n${text}`).join('\n\n');
}

function slideText(xml: string): string {
  const items = [...xml.matchAll(/<a:t(?:\s[^<>]*)?>([^<]*)|<\/a:p>|<a:br[\s/>]/g)];
  return tidy(items.map(([, words]) => (words === undefined ? '\n' : decodeXml(words))).join(''));
}
