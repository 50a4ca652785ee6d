/** XML can't hold these in any spelling; a file with one of them doesn't open. */
const unwritable = /[^\t\n\r\x20-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu;

export const writableInXml = (text: string): string => text.replace(unwritable, '');

/** For the content of an element or an attribute in double quotes, also of HTML. */
export const escapeXml = (text: string): string =>
  writableInXml(text)
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;');

const entities: Record<string, string> = { lt: '<', gt: '>', amp: '&', quot: '"', apos: "'" };

/** The characters that the text of an element or attribute stands for. */
export const decodeXml = (text: string): string =>
  text.replace(/&(lt|gt|amp|quot|apos|#\d+|#x[\da-fA-F]+);/g, (whole, name: string) => {
    const code = Number(name.replace('#', '0'));
    return entities[name] ?? (code <= 0x10ffff ? String.fromCodePoint(code) : whole);
  });
