import { elements, ownAttribute, withAttributes } from '../../../../common/formats/xml-scan.ts';
import { addToRoot, setPart } from '../../package/change-part.ts';
import { InvalidPackageError, type PackageParts, partText } from '../../package/read-package.ts';
import { isWorksheet, listSheets, relationKey, workbookPart } from './list-sheets.ts';

const relationsPart = 'xl/_rels/workbook.xml.rels';
const typesPart = '[Content_Types].xml';

/** Adds an empty sheet behind the others. Its entries are worded as those of the first, whatever program wrote them. */
export function addSheet(parts: PackageParts, name: string): void {
  const sheets = listSheets(parts);
  if (sheets.some((sheet) => sheet.name.toLowerCase() === name.toLowerCase()))
    throw new Error(`Worksheet name already exists: ${name}`);
  const like = sheets.find(({ part }) => isWorksheet(part));
  const [root, prefix = ''] = /<(\w+:)?worksheet[^<>]*>/.exec(partText(parts, like?.part ?? '')) ?? [];
  if (!like || !root) throw new InvalidPackageError();

  const sheetId = Math.max(...sheets.map(({ entry }) => Number(ownAttribute(entry, 'sheetId')))) + 1;
  let file = `sheet${sheetId}.xml`;
  while (parts.has(`xl/worksheets/${file}`)) file = `new-${file}`;
  const part = `xl/worksheets/${file}`;
  const id = `rIdTova${sheetId}`;
  const copyEntry = (
    list: string,
    key: string,
    value: string | undefined,
    changes: Record<string, string>,
  ) => {
    const xml = partText(parts, list);
    const entry = elements(xml, 'Relationship|Override').find((each) => ownAttribute(each, key) === value);
    if (!entry) throw new InvalidPackageError();
    setPart(parts, list, addToRoot(xml, withAttributes(entry, changes)));
  };
  copyEntry(relationsPart, 'Id', like.relation, { Id: id, Target: `/${part}` });
  copyEntry(typesPart, 'PartName', `/${like.part}`, { PartName: `/${part}` });
  const changes = { name, sheetId: String(sheetId), state: 'visible', [relationKey]: id };
  const entry = withAttributes(like.entry, changes);
  const workbook = partText(parts, workbookPart);
  setPart(
    parts,
    workbookPart,
    workbook.replace(/<\/(?:\w+:)?sheets>/, (end) => entry + end),
  );
  setPart(parts, part, `${root}<${prefix}sheetData/></${prefix}worksheet>`);
}
