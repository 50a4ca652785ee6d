import { elements, ownAttribute } from '../../../../common/formats/xml-scan.ts';
import { partRelationships } from '../../package/part-relationships.ts';
import { type PackageParts, partText } from '../../package/read-package.ts';

export const workbookPart = 'xl/workbook.xml';

/** Most programs say `r:id`. */
export const relationKey = '\\w+:id';

/** A sheet of cells, not one that is a single chart. */
export const isWorksheet = (part: string): boolean => /^xl\/worksheets\/[^/]+\.xml$/.test(part);

export interface ListedSheet {
  name: string;
  /** Where it is stored. */
  part: string;
  /** Its line in the workbook's list, and the relationship that this names. */
  entry: string;
  relation?: string;
}

/** In the order of their tabs. */
export function listSheets(parts: PackageParts): ListedSheet[] {
  const targets = partRelationships(parts, workbookPart);
  return elements(partText(parts, workbookPart), 'sheet').map((entry) => {
    const relation = ownAttribute(entry, relationKey);
    // Some writers name the folder once more in the target.
    const part = targets.get(relation ?? '')?.replace(/^xl\/xl\//, 'xl/') ?? '';
    return { name: ownAttribute(entry, 'name') ?? '', part, entry, relation };
  });
}
