import { addToRoot, setPart } from '../package/change-part.ts';
import { partRelationships } from '../package/part-relationships.ts';
import { InvalidPackageError, type PackageParts, partText } from '../package/read-package.ts';
import { elements, ownAttribute, withAttributes } from '../package/xml-scan.ts';
import { sheetPart } from './list-sheets.ts';

const workbookPart = 'xl/workbook.xml';
const relationsPart = 'xl/_rels/workbook.xml.rels';
const typesPart = '[Content_Types].xml';

/** Adds an empty sheet behind the others. Its entries are worded as those of the first, whatever program wrote them. */
export function addSheet(parts: PackageParts, name: string): void {
  const workbook = partText(parts, workbookPart);
  const sheets = elements(workbook, 'sheet');
  if (sheets.some((sheet) => ownAttribute(sheet, 'name')?.toLowerCase() === name.toLowerCase()))
    throw new Error(`Worksheet name already exists: ${name}`);
  const targets = partRelationships(parts, workbookPart);
  const partOf = (sheet: string) => targets.get(ownAttribute(sheet, 'r:id') ?? '') ?? '';
  const entry = sheets.find((sheet) => sheetPart.test(partOf(sheet))) ?? '';
  const part = partOf(entry);
  const findBy = (inPart: string, names: string, key: string, value?: string) =>
    elements(partText(parts, inPart), names).find((xml) => ownAttribute(xml, key) === value);
  const relation = findBy(relationsPart, 'Relationship', 'Id', ownAttribute(entry, 'r:id'));
  const type = findBy(typesPart, 'Override', 'PartName', `/${part}`);
  const [root, prefix = ''] = /<(\w+:)?worksheet[^<>]*>/.exec(partText(parts, part)) ?? [];
  if (!relation || !type || !root) throw new InvalidPackageError();

  const highest = (numbers: unknown[]) => Math.max(0, ...numbers.map((number) => Number(number ?? 0)));
  const sheetId = String(highest(sheets.map((sheet) => ownAttribute(sheet, 'sheetId'))) + 1);
  const file = `sheet${highest([...parts.keys()].map((key) => sheetPart.exec(key)?.[1])) + 1}.xml`;
  const id = `rIdTova${sheetId}`;
  const added = withAttributes(entry, { name, sheetId, state: 'visible', 'r:id': id });
  setPart(
    parts,
    workbookPart,
    workbook.replace(/<\/(?:\w+:)?sheets>/, (end) => added + end),
  );
  const Target = (ownAttribute(relation, 'Target') ?? '').replace(/[^/]+$/, file);
  const addTo = (to: string, xml: string) => setPart(parts, to, addToRoot(partText(parts, to), xml));
  addTo(relationsPart, withAttributes(relation, { Id: id, Target }));
  addTo(typesPart, withAttributes(type, { PartName: `/xl/worksheets/${file}` }));
  setPart(parts, `xl/worksheets/${file}`, `${root}<${prefix}sheetData/></${prefix}worksheet>`);
}
