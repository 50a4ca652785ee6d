/**
 * Keeps the colours and fonts that charts share.
 */
export const chartPalette = [
  '#2F6FEB',
  '#F59E0B',
  '#10B981',
  '#EF4444',
  '#8B5CF6',
  '#06B6D4',
  '#EC4899',
  '#84CC16',
] as const;

export const chartFontStack =
  "-apple-system, 'PingFang SC', 'Microsoft YaHei', 'Segoe UI', Arial, sans-serif";

/**
 * Colours repeat past the palette's end: index 8 gets the first again.
 */
export const chartColour = (index: number): string =>
  chartPalette[index % chartPalette.length] ?? chartPalette[0];
