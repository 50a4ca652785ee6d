import { extname } from 'node:path';
import { addToRoot, setPart } from '../../package/change-part.ts';
import { partRelationships } from '../../package/part-relationships.ts';
import { type PackageParts, partText } from '../../package/read-package.ts';
import { documentPart } from '../word-package.ts';

const relationsPart = 'word/_rels/document.xml.rels';
const typesPart = '[Content_Types].xml';
const imageRelation = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/image';
const noRelations =
  '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>' +
  '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"/>';

/** Copies the pictures that the fragment's `body` shows into `parts`; answers the body as it refers to them there. */
export function mergePictures(parts: PackageParts, fragment: PackageParts, body: string): string {
  const stamp = freeStamp(parts);
  let merged = body;
  for (const [n, { id, ext, bytes }] of picturesOf(fragment, body).entries()) {
    const newId = `rIdTova${stamp}${n}`;
    const target = `media/tova-${stamp}-${n}.${ext}`;
    const relation = `<Relationship Id="${newId}" Type="${imageRelation}" Target="${target}"/>`;
    parts.set(`word/${target}`, bytes);
    setPart(parts, relationsPart, addToRoot(partText(parts, relationsPart) || noRelations, relation));
    declareType(parts, ext);
    merged = merged.replaceAll(`r:embed="${id}"`, `r:embed="${newId}"`);
  }
  return renumberDrawings(merged, partText(parts, documentPart));
}

function picturesOf(fragment: PackageParts, body: string) {
  return [...partRelationships(fragment, documentPart)].flatMap(([id, name]) => {
    const bytes = body.includes(`r:embed="${id}"`) && fragment.get(name);
    return bytes ? [{ id, ext: extname(name).slice(1).toLowerCase(), bytes }] : [];
  });
}

function freeStamp(parts: PackageParts): string {
  const relations = partText(parts, relationsPart);
  let time = Date.now();
  while (relations.includes(`rIdTova${time.toString(36)}`)) time++;
  return time.toString(36);
}

function declareType(parts: PackageParts, ext: string): void {
  const types = partText(parts, typesPart);
  if (new RegExp(`Extension=["']${ext}["']`, 'i').test(types)) return;
  const type = `<Default Extension="${ext}" ContentType="image/${ext === 'jpg' ? 'jpeg' : ext}"/>`;
  setPart(parts, typesPart, types.replace(/<Override|<\/Types>/, `${type}$&`));
}

/** No two drawings of a document may bear the same number. */
function renumberDrawings(body: string, documentXml: string): string {
  const drawing = /(<wp:docPr\s(?:[^>]*?\s)?id=")(\d+)/g;
  const taken = new Set(Array.from(documentXml.matchAll(drawing), ([, , id]) => Number(id)));
  let number = 0;
  return body.replace(drawing, (_, start: string) => {
    do number++;
    while (taken.has(number));
    return start + number;
  });
}
