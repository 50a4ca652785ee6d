import { attribute, elements, ownAttribute } from '../../../../common/formats/xml-scan.ts';
import { escapeXml } from '../../../../common/formats/xml-text.ts';
import { addToRoot, setPart } from '../../package/change-part.ts';
import { type PackageParts, partText } from '../../package/read-package.ts';

const stylesPart = 'word/styles.xml';

const stylesOf = (parts: PackageParts) =>
  elements(partText(parts, stylesPart), 'w:style').map((xml) => ({
    xml,
    id: ownAttribute(xml, 'w:styleId'),
    name: attribute(xml, 'w:name', 'w:val')?.toLowerCase(),
  }));

/**
 * Gives the fragment's headings the document's own styles, and the document those it lacks.
 * Only a style's name is the same everywhere: a Chinese document knows "heading 1" by the id "1".
 */
export function mergeStyles(parts: PackageParts, fragment: PackageParts, body: string): string {
  if (!parts.has(stylesPart)) return body;
  const own = stylesOf(parts);
  const use = (id = '') => `<w:pStyle w:val="${escapeXml(id)}"/>`;
  let merged = body;
  for (const { xml, id, name } of stylesOf(fragment).filter((style) => body.includes(use(style.id)))) {
    const same = own.find((style) => style.name === name) ?? own.find((style) => style.id === id);
    if (same) merged = merged.replaceAll(use(id), () => use(same.id));
    else setPart(parts, stylesPart, addToRoot(partText(parts, stylesPart), xml));
  }
  return merged;
}
