import { escapeXml } from '../../../common/formats/xml-text.ts';

type Attributes = Record<string, string | number>;

/** Two decimals are finer than any printer, and are never written with an exponent. */
export const plain = (number: number): string => String(Number(number.toFixed(2)));

/** The attributes are our own: nothing in them is escaped. */
export function element(name: string, attributes: Attributes, content = ''): string {
  const written = Object.entries(attributes).map(
    ([key, value]) => ` ${key}="${typeof value === 'number' ? plain(value) : value}"`,
  );
  return `<${name}${written.join('')}${content ? `>${content}</${name}>` : '/>'}`;
}

/** Centred, unless `more` anchors it otherwise. */
export const text = (words: string, x: number, y: number, size: number, more: Attributes): string =>
  element('text', { x, y, 'font-size': size, 'text-anchor': 'middle', ...more }, escapeXml(words));
