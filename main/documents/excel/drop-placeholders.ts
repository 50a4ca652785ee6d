import { setPart } from '../package/change-part.ts';
import { type PackageParts, partText } from '../package/read-package.ts';
import { isWorksheet, workbookPart } from './editing/list-sheets.ts';

const computed = /<\/(?:\w+:)?f>\s*<(?:\w+:)?v>(?!0<)/;
const placeholder = /(<\/((?:\w+:)?)f>)\s*<\2v>0<\/\2v>/g;

/**
 * Some programs can't compute: they write 0 as the result of every formula, and ask for the right ones with
 * `fullCalcOnLoad`. Such a total of 0 would be taken for one.
 */
export function dropPlaceholders(parts: PackageParts): void {
  if (!/\sfullCalcOnLoad=["'](?:1|true)/.test(partText(parts, workbookPart))) return;
  const sheets = [...parts.keys()].filter(isWorksheet);
  if (sheets.some((part) => computed.test(partText(parts, part)))) return;
  for (const part of sheets) {
    const xml = partText(parts, part);
    const bare = xml.replace(placeholder, '$1');
    if (bare !== xml) setPart(parts, part, bare);
  }
}
