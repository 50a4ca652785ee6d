/** XML can't hold these in any spelling; a file with one of them doesn't open. */
const unwritable = /[^\t\n\r\x20-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu;

export const writableInXml = (text: string): string => text.replace(unwritable, '');

/** For the content of an element, not for an attribute. */
export const escapeXml = (text: string): string =>
  writableInXml(text).replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

const named: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

/** Undoes XML's own five entities and the numeric ones. */
export function unescapeXml(text: string): string {
  return text.replace(/&(amp|lt|gt|quot|apos|#\d+|#[xX][\da-fA-F]+);/g, (entity, name: string) => {
    const code = Number(name.replace('#', '0'));
    return named[name] ?? (code <= 0x10ffff ? String.fromCodePoint(code) : entity);
  });
}
