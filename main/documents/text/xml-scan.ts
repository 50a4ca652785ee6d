import { decodeXml } from '../package/decode-xml.ts';
import type { PackageParts } from '../package/read-package.ts';

export interface Scanned {
  attributes: string;
  content: string;
}

/** The elements of a name that never stands inside itself, under any prefix. */
export function elements(xml: string, name: string): Scanned[] {
  const pattern = new RegExp(`<((?:\\w+:)?${name})(\\s[^<]*?)??(?:/>|>(.*?)</\\1>)`, 'gs');
  return Array.from(xml.matchAll(pattern), ([, , attributes = '', content = '']) => ({
    attributes,
    content,
  }));
}

export function attribute({ attributes }: Scanned, name: string): string | undefined {
  const value = new RegExp(`\\s${name}=(["'])(.*?)\\1`, 's').exec(attributes)?.[2];
  return value && decodeXml(value);
}

/** The names that fit, ordered by the number in the pattern's group. */
export function numberedParts(parts: PackageParts, pattern: RegExp): string[] {
  const numberOf = (name: string) => Number(pattern.exec(name)?.[1]);
  return [...parts.keys()].filter((name) => pattern.test(name)).sort((a, b) => numberOf(a) - numberOf(b));
}
