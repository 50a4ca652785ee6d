/** The first `max` characters, without leaving half of one that needs two places (most emoji). */
export const cutText = (text: string, max: number): string =>
  text.length > max ? text.slice(0, max).replace(/[\ud800-\udbff]$/, '') : text;

/** The last `max` characters, likewise. */
export const tailText = (text: string, max: number): string =>
  text.length > max ? text.slice(text.length - max).replace(/^[\udc00-\udfff]/, '') : text;
