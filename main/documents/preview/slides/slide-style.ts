import { attribute, first } from '../../../../common/formats/xml-scan.ts';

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
