import type { PackageParts } from '../package/read-package.ts';

export const documentPart = 'word/document.xml';

export const invalidDocx = (cause?: unknown) => new Error('Not a valid .docx file', { cause });

export function setPart(parts: PackageParts, name: string, xml: string): void {
  parts.set(name, Buffer.from(xml));
}

export const insertAt = (xml: string, at: number, addition: string): string =>
  xml.slice(0, at) + addition + xml.slice(at);

/** As the last child of the root element, which may be an empty tag. */
export const addToRoot = (xml: string, child: string): string =>
  xml
    .replace(/<([\w:]+)([^<>]*)\/>\s*$/, '<$1$2></$1>')
    .replace(/<\/[\w:]+>\s*$/, (endTag) => child + endTag);

/**
 * Where the body's content ends: before its own section properties. Those of earlier sections stand inside
 * paragraphs, and a tracked change keeps the former ones inside the new.
 */
export function endOfContent(documentXml: string): number {
  const end = documentXml.lastIndexOf('</w:body>');
  if (end < 0) throw invalidDocx();
  const own = documentXml.indexOf('<w:sectPr', documentXml.lastIndexOf('</w:p>', end));
  return own < 0 ? end : own;
}
