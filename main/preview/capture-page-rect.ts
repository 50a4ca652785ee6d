import type { PageView, Rectangle } from '../../desktop/windows.ts';

const pageWidth = 640;

/** A small picture of a part of a page as a data address; null when there is nothing to see. */
export async function capturePageRect(
  page: Pick<PageView, 'capture'>,
  rect: Rectangle,
): Promise<string | null> {
  const area = {
    x: Math.round(rect.x),
    y: Math.round(rect.y),
    width: Math.round(rect.width),
    height: Math.round(rect.height),
  };
  const maxWidth = Math.min(pageWidth, area.width);
  const jpeg = await page.capture({ area, type: 'jpeg', quality: 70, maxWidth });
  return jpeg?.length ? `data:image/jpeg;base64,${Buffer.from(jpeg).toString('base64')}` : null;
}
