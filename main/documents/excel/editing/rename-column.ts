import { elements, ownAttribute, withAttributes } from '../../../../common/formats/xml-scan.ts';
import { escapeXml } from '../../../../common/formats/xml-text.ts';
import { setPart } from '../../package/change-part.ts';
import { partRelationships } from '../../package/part-relationships.ts';
import { type PackageParts, partText } from '../../package/read-package.ts';
import { parseCellAddress } from '../cell-address.ts';
import type { CellValue } from '../cell-value.ts';

/**
 * A table names its columns a second time, and a file in which the two differ counts as damaged: this follows a new
 * value of a heading. Any other cell is none of its business.
 */
export function renameColumn(parts: PackageParts, sheet: string, cell: string, value: CellValue): void {
  const at = parseCellAddress(cell);
  for (const part of partRelationships(parts, sheet).values()) {
    const [table] = part.startsWith('xl/tables/') ? elements(partText(parts, part), 'table') : [];
    if (!table || ownAttribute(table, 'headerRowCount') === '0') continue;
    const start = parseCellAddress((ownAttribute(table, 'ref') ?? '').replace(/:.*/, ''));
    const columns = elements(table, 'tableColumn');
    const column = at.row === start.row ? columns[at.col - start.col] : undefined;
    if (!column) continue;
    const nameOf = (xml: string) => ownAttribute(xml, 'name') ?? '';
    const formulas = [...parts.keys()].filter((name) => /^xl\/(worksheets|tables)\/[^/]+$/.test(name));
    const isUsed = formulas.some((name) => partText(parts, name).includes(escapeXml(`[${nameOf(column)}]`)));
    const isName = typeof value === 'string' && /^[^=]/.test(value);
    if (!isName || isUsed || columns.some((other) => other !== column && nameOf(other) === value))
      throw new Error(
        `${cell} is a heading of a table. It takes a text that no other column has, and only while no formula names the column.`,
      );
    setPart(
      parts,
      part,
      partText(parts, part).replace(column, () => withAttributes(column, { name: value })),
    );
  }
}
