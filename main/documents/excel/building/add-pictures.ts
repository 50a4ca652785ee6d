import { type NewPackage, officeRelations, officeType } from '../../package/new-package.ts';
import { parseCellAddress } from '../cell-address.ts';
import type { SheetPicture } from './new-sheet.ts';

/** Answers the id by which the sheet of this number, stored in `sheet`, refers to its pictures. */
export function addPictures(
  file: NewPackage,
  sheet: string,
  number: number,
  pictures: SheetPicture[],
): string {
  const drawing = `xl/drawings/drawing${number}.xml`;
  const shown = pictures.map((picture, index) => {
    // Its MIME type ends like its file: image/jpeg.
    const part = `xl/media/image${number}-${index + 1}.${picture.img.mime.replace('image/', '')}`;
    file.addPicture(part, picture.img.data);
    return pictureXml(picture, index + 1, file.relate(drawing, `${officeRelations}/image`, part));
  });
  const xml = `<xdr:wsDr xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="${officeRelations}">${shown.join('')}</xdr:wsDr>`;
  file.addXml(drawing, officeType('drawing'), xml);
  return file.relate(sheet, `${officeRelations}/drawing`, drawing);
}

/** Drawings are measured in 914,400ths of an inch, of which a pixel is a 96th. */
const perPixel = 9525;

function pictureXml(
  { at, img, width = Math.min(640, img.width) }: SheetPicture,
  number: number,
  id: string,
): string {
  const { col, row } = parseCellAddress(at);
  const [cx, cy] = [width, (width / img.width) * img.height].map((pixels) => Math.round(pixels * perPixel));
  const size = `cx="${cx}" cy="${cy}"`;
  return `<xdr:oneCellAnchor>
<xdr:from><xdr:col>${col}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:from><xdr:ext ${size}/>
<xdr:pic>
<xdr:nvPicPr><xdr:cNvPr id="${number}" name="Picture ${number}"/><xdr:cNvPicPr><a:picLocks noChangeAspect="1"/></xdr:cNvPicPr></xdr:nvPicPr>
<xdr:blipFill><a:blip r:embed="${id}"/><a:stretch><a:fillRect/></a:stretch></xdr:blipFill>
<xdr:spPr><a:xfrm><a:off x="0" y="0"/><a:ext ${size}/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></xdr:spPr>
</xdr:pic>
<xdr:clientData/></xdr:oneCellAnchor>`;
}
