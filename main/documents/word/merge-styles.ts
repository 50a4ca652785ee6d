import { type PackageParts, partText } from '../package/read-package.ts';
import { addToRoot, attributeOf, setPart } from './word-package.ts';

const stylesPart = 'word/styles.xml';

const stylesOf = (parts: PackageParts) =>
  (partText(parts, stylesPart).match(/<w:style\s.*?<\/w:style>/gs) ?? []).map((xml) => ({
    xml,
    id: attributeOf(xml, 'w:styleId'),
    name: /<w:name\s+w:val="([^"]*)/.exec(xml)?.[1]?.toLowerCase(),
  }));

/**
 * Gives the fragment's headings the document's own styles, and the document those it lacks.
 * Only a style's name is the same everywhere: a Chinese document knows "heading 1" by the id "1".
 */
export function mergeStyles(parts: PackageParts, fragment: PackageParts, body: string): string {
  if (!parts.has(stylesPart)) return body;
  const own = stylesOf(parts);
  const use = (id?: string) => `<w:pStyle w:val="${id}"/>`;
  let merged = body;
  for (const { xml, id, name } of stylesOf(fragment).filter((style) => body.includes(use(style.id)))) {
    const same = own.find((style) => style.name === name) ?? own.find((style) => style.id === id);
    if (same) merged = merged.replaceAll(use(id), () => use(same.id));
    else setPart(parts, stylesPart, addToRoot(partText(parts, stylesPart), xml));
  }
  return merged;
}
