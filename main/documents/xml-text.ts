/** XML can't hold these in any spelling; a file with one of them doesn't open. */
const unwritable = /[^\t\n\r\x20-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu;

export const writableInXml = (text: string): string => text.replace(unwritable, '');

/** For the content of an element, not for an attribute. */
export const escapeXml = (text: string): string =>
  writableInXml(text).replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
