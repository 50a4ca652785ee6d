import type { HiddenPages } from '../doc-tool-context.ts';
import { onLockedPage } from './locked-page.ts';

/** The picture has twice the given size, so that it stays sharp in print. */
export async function svgToPng(
  windows: HiddenPages,
  svg: string,
  width: number,
  height: number,
): Promise<Buffer> {
  const style = `body{margin:0;background:#fff}body>svg{display:block;width:${width}px;height:${height}px}`;
  const html = `<!doctype html><meta charset="utf-8"><style>${style}</style>${svg}`;
  const png = await onLockedPage(windows, html, { width, height, scale: 2 }, (page) => page.capture());
  if (!png) throw new Error('The picture could not be drawn');
  return Buffer.from(png);
}
