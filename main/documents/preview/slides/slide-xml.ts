import { decodeXml } from '../../package/decode-xml.ts';

/** Every element with one of these names, such as `a:r|a:br`, from its start tag to the first end tag of its name. */
export const elements = (xml: string, names: string): string[] =>
  xml.match(new RegExp(`<(${names})(?:\\s[^>]*?)?(?:/>|>[^]*?</\\1>)`, 'g')) ?? [];

export const first = (xml: string, name: string): string => elements(xml, name)[0] ?? '';

/** Of the first such element that has it. */
export function attribute(xml: string, name: string, key: string): string | undefined {
  const value = new RegExp(`<${name}(?:\\s[^>]*?)?\\s${key}="([^"]*)"`).exec(xml)?.[1];
  return value && decodeXml(value);
}

export function numberAttribute(xml: string, name: string, key: string): number | undefined {
  const value = Number.parseInt(attribute(xml, name, key) ?? '', 10);
  return Number.isFinite(value) ? value : undefined;
}

/** The contents of all such elements, joined. */
export const textOf = (xml: string, name = 'a:t'): string =>
  elements(xml, name)
    .map((element) => decodeXml(element.replace(/<[^>]*>/g, '')))
    .join('');

/** Colours of the theme are not known. */
export const colourOf = (xml: string): string | undefined =>
  /^[\da-f]{6}$/i.exec(attribute(xml, 'a:srgbClr', 'val') ?? '')?.[0].replace(/^/, '#');

/** What a shape or cell is filled with; the colours of its borders don't count. */
export const fillOf = (properties: string): string | undefined =>
  colourOf(first(properties.replace(/<(a:ln[LRTB]?)(?:\s[^>]*?)?(?:\/>|>.*?<\/\1>)/gs, ''), 'a:solidFill'));

export const emuPerPoint = 12_700;

/** A size in points as a share of the slide's width, so that the slide scales with the window. */
export const cqw = (points: number, slideWidthPt: number): string =>
  `${((points / slideWidthPt) * 100).toFixed(3)}cqw`;

/** A `style` attribute of the properties that have a value. */
export function styled(properties: Record<string, string | number | false | undefined>): string {
  const given = Object.entries(properties).filter(([, value]) => value !== undefined && value !== false);
  return `style="${given.map(([name, value]) => `${name}:${value}`).join(';')}"`;
}
