import { escapeXml } from '../../../common/formats/xml-text.ts';
import { type CellValue, toCellValue } from './cell-value.ts';

/** The way in which a cell's text is stored: the cell's type, and what the cell then holds. */
export type StoredText = (text: string, prefix: string) => { type: string; content: string };

/** Where a text looks like a character's number in this notation, Excel would read that character. */
export const cellText = (text: string): string => escapeXml(text.replace(/_(?=x[\da-f]{4}_)/gi, '_x005F_'));

/** `prefix` is that of the sheet's element names, with its colon. */
export function cellXml(
  address: string,
  style: string | number | undefined,
  given: CellValue,
  storedText: StoredText,
  prefix = '',
): string {
  const value = toCellValue(given);
  const cell = (content: string, type = '') =>
    `<${prefix}c r="${address}"${style ? ` s="${style}"` : ''}${type && ` t="${type}"`}${content ? `>${content}</${prefix}c>` : '/>'}`;
  const result = (text: string) => `<${prefix}v>${text}</${prefix}v>`;
  if (value === null) return cell('');
  if (typeof value === 'object') return cell(`<${prefix}f>${escapeXml(value.formula)}</${prefix}f>`);
  if (typeof value === 'number') return cell(result(String(value)));
  if (typeof value === 'boolean') return cell(result(value ? '1' : '0'), 'b');
  const { type, content } = storedText(value, prefix);
  return cell(content, type);
}
