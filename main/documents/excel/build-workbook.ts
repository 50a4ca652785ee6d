import { escapeXml } from '../../../common/formats/xml-text.ts';
import { NewPackage, officeRelations, officeType } from '../package/new-package.ts';
import { addPictures } from './building/add-pictures.ts';
import type { NewSheet } from './building/new-sheet.ts';
import { sheetPart } from './building/sheet-part.ts';
import { spreadsheetSchema, stylesXml } from './building/styles.ts';
import { cellText } from './cell-xml.ts';
import { uniqueSheetName } from './sheet-name.ts';

const workbookPart = 'xl/workbook.xml';

export async function buildWorkbook(sheets: NewSheet[]): Promise<Buffer> {
  const file = new NewPackage('Tova');
  file.relate('', `${officeRelations}/officeDocument`, workbookPart);
  // Some viewers, as on a phone, show a text only if it stands in the workbook's common list.
  const texts = new Map<string, number>();
  const storedText = (text: string) => {
    const place = texts.get(text) ?? texts.size;
    texts.set(text, place);
    return { type: 's', content: `<v>${place}</v>` };
  };
  const used = new Set<string>();
  const filters: string[] = [];
  const entries = sheets.map((sheet, index) => {
    const number = index + 1;
    const part = `xl/worksheets/sheet${number}.xml`;
    const drawing = sheet.pictures?.length ? addPictures(file, part, number, sheet.pictures) : undefined;
    const { xml, filter } = sheetPart(sheet, storedText, drawing);
    file.addXml(part, officeType('spreadsheetml.worksheet'), xml);
    const id = file.relate(workbookPart, `${officeRelations}/worksheet`, part);
    const name = uniqueSheetName(sheet.name, used);
    // Without this name some programs show no filter.
    if (filter)
      filters.push(
        `<definedName name="_xlnm._FilterDatabase" localSheetId="${index}" hidden="1">${escapeXml(`'${name.replaceAll("'", "''")}'!${filter}`)}</definedName>`,
      );
    return `<sheet name="${escapeXml(name)}" sheetId="${number}" state="visible" r:id="${id}"/>`;
  });
  const addCommon = (kind: string, xml: string) => {
    file.addXml(`xl/${kind}.xml`, officeType(`spreadsheetml.${kind}`), xml);
    file.relate(workbookPart, `${officeRelations}/${kind}`, `xl/${kind}.xml`);
  };
  addCommon('styles', stylesXml);
  const items = Array.from(texts.keys(), (text) => `<si><t xml:space="preserve">${cellText(text)}</t></si>`);
  addCommon('sharedStrings', `<sst xmlns="${spreadsheetSchema}">${items.join('')}</sst>`);
  file.addXml(
    workbookPart,
    officeType('spreadsheetml.sheet.main'),
    `<workbook xmlns="${spreadsheetSchema}" xmlns:r="${officeRelations}"><bookViews><workbookView/></bookViews><sheets>${entries.join('')}</sheets>${filters.length > 0 ? `<definedNames>${filters.join('')}</definedNames>` : ''}<calcPr fullCalcOnLoad="1"/></workbook>`,
  );
  return file.toBytes();
}
