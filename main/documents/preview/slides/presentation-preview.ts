import { attribute, elements, numberAttribute } from '../../../../common/formats/xml-scan.ts';
import { partRelationships } from '../../package/part-relationships.ts';
import {
  InvalidPackageError,
  numberedParts,
  type PackageParts,
  partText,
  readZipEntries,
  slidePart,
} from '../../package/read-package.ts';
import type { DocumentLook } from '../preview-page.ts';
import { renderSlide } from './render-slide.ts';

const mainPart = 'ppt/presentation.xml';
const mostSlides = 80;

const style = `
.note,.no,.slide{max-width:960px;margin-inline:auto}
.no{margin-block:12px 4px;color:#656d76;font-size:12px}
.slide{position:relative;overflow:hidden;border-radius:6px;box-shadow:0 1px 4px #0003;container-type:inline-size}
.el{position:absolute;display:flex;flex-direction:column;overflow:hidden}
.el:has(>table){overflow:visible}
.el p{margin:0}
.el>:is(table,svg,img){width:100%;height:100%;object-fit:contain}
.el td{padding:.3cqw .8cqw;font-size:1.4cqw}`;

export async function presentationPreview(bytes: Buffer): Promise<DocumentLook> {
  const parts = await readZipEntries(bytes, (name) => name.startsWith('ppt/'));
  if (parts.size === 0) throw new InvalidPackageError();
  const xml = partText(parts, mainPart);
  const cx = numberAttribute(xml, 'p:sldSz', 'cx') || 12_192_000;
  const cy = numberAttribute(xml, 'p:sldSz', 'cy') || 6_858_000;
  const paths = slidePaths(parts, xml);
  const slides = paths
    .slice(0, mostSlides)
    .map((path, place) => `<div class="no">${place + 1}</div>${renderSlide(parts, path, cx, cy)}`);
  const key = paths.length > mostSlides ? 'file.slidesCutNote' : 'file.slidesNote';
  return { body: slides.join(''), style, note: { key, params: { n: paths.length, shown: mostSlides } } };
}

function slidePaths(parts: PackageParts, xml: string): string[] {
  const related = partRelationships(parts, mainPart);
  const listed = elements(xml, 'p:sldId')
    .map((slide) => related.get(attribute(slide, 'p:sldId', 'r:id') ?? '') ?? '')
    .filter((path) => parts.has(path));
  return listed.length > 0 ? listed : numberedParts(parts, slidePart);
}
