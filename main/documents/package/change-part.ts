import type { PackageParts } from './read-package.ts';

export function setPart(parts: PackageParts, name: string, xml: string): void {
  parts.set(name, Buffer.from(xml));
}

/** As the last child of the root element, which may be an empty tag. */
export const addToRoot = (xml: string, child: string): string =>
  xml
    .replace(/<([\w:]+)([^<>]*)\/>\s*$/, '<$1$2></$1>')
    .replace(/<\/[\w:]+>\s*$/, (endTag) => child + endTag);
