import { partRelationships } from '../package/part-relationships.ts';
import { numberedParts, type PackageParts, partText } from '../package/read-package.ts';
import { elements, ownAttribute } from '../package/xml-scan.ts';

export const sheetPart = /^xl\/worksheets\/sheet(\d+)\.xml$/;

/** The sheets in the order of their tabs, each with the part that holds it. */
export function listSheets(parts: PackageParts): { name: string; part: string }[] {
  const targets = partRelationships(parts, 'xl/workbook.xml');
  const listed = elements(partText(parts, 'xl/workbook.xml'), 'sheet').map((sheet) => ({
    name: ownAttribute(sheet, 'name') ?? '',
    // Some writers name the folder once more in the target.
    part: targets.get(ownAttribute(sheet, 'r:id') ?? '')?.replace(/^xl\/xl\//, 'xl/') ?? '',
  }));
  if (listed.length > 0) return listed;
  return numberedParts(parts, sheetPart).map((part, index) => ({ name: `Sheet${index + 1}`, part }));
}
