import type { HiddenPages } from '../doc-tool-context.ts';
import { onLockedPage } from './locked-page.ts';
import { wrapPrintHtml } from './wrap-print-html.ts';

export async function renderPdf(
  windows: HiddenPages,
  html: string,
  { title, landscape = false }: { title?: string; landscape?: boolean } = {},
): Promise<Uint8Array> {
  const whole = wrapPrintHtml(html, title, landscape);
  return onLockedPage(windows, whole, { width: 900, height: 1200 }, (page) => page.pdf({ landscape }));
}
