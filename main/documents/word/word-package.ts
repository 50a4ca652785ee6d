export const documentPart = 'word/document.xml';

export const invalidDocx = (cause?: unknown) => new Error('Not a valid .docx file', { cause });

export const insertAt = (xml: string, at: number, addition: string): string =>
  xml.slice(0, at) + addition + xml.slice(at);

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
