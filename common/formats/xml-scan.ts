import { decodeXml, escapeXml } from './xml-text.ts';

/**
 * Every element with one of these names, such as `a:r|a:br`, from its start tag to the first end tag of its name.
 * A name without a prefix is found under any.
 */
export const elements = (xml: string, names: string): string[] =>
  xml.match(new RegExp(`<((?:\\w+:)?(?:${names}))(?:\\s[^<]*?)??(?:/>|>.*?</\\1>)`, 'gs')) ?? [];

export const first = (xml: string, name: string): string => elements(xml, name)[0] ?? '';

const otherAttributes = `(?:\\s+[\\w:.-]+=(?:"[^"]*"|'[^']*'))*?`;

function valueAfter(xml: string, tagStart: string, key: string): string | undefined {
  const value = new RegExp(`${tagStart}${otherAttributes}\\s+${key}=(["'])(.*?)\\1`, 's').exec(xml)?.[2];
  return value && decodeXml(value);
}

/** Of the element itself. */
export const ownAttribute = (element: string, key: string): string | undefined =>
  valueAfter(element, '^<[\\w:.-]+', key);

/** Of the first such element that has it. */
export const attribute = (xml: string, name: string, key: string): string | undefined =>
  valueAfter(xml, `<${name}`, key);

export function numberAttribute(xml: string, name: string, key: string): number | undefined {
  const value = Number.parseInt(attribute(xml, name, key) ?? '', 10);
  return Number.isFinite(value) ? value : undefined;
}

/** The contents of all such elements, joined. */
export const textOf = (xml: string, name: string): string =>
  elements(xml, name)
    .map((element) => decodeXml(element.replace(/<[^<>]*>/g, '')))
    .join('');

/** The same element with other values for attributes that it has. */
export const withAttributes = (element: string, values: Record<string, string>): string =>
  Object.entries(values).reduce(
    (xml, [key, value]) =>
      xml.replace(
        new RegExp(`(\\s${key}=)(?:"[^"]*"|'[^']*')`),
        (_, start: string) => `${start}"${escapeXml(value)}"`,
      ),
    element,
  );
