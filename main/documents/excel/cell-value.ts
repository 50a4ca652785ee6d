export type CellValue = string | number | boolean | null;

export const toCellValue = (value: CellValue): CellValue | { formula: string } =>
  typeof value === 'string' && value.length > 1 && value.startsWith('=')
    ? { formula: value.slice(1) }
    : value;

/** In columns: a Chinese character or an emoji takes two. */
export function displayWidth(value: CellValue | undefined): number {
  let width = 0;
  for (const character of String(value ?? '')) width += character >= '\u2e80' ? 2 : 1;
  return width;
}
