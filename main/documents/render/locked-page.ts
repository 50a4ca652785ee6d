import type { HiddenPage, Size, WebRequest } from '../../../desktop/windows.ts';
import type { HiddenPages } from '../doc-tool-context.ts';

const pdfPartition = 'tova-pdf';

const isHttpsPicture = ({ url, kind }: WebRequest) => kind === 'Image' && url.startsWith('https:');

/** Shows HTML on a hidden page that runs no script and fetches nothing but pictures over HTTPS. */
export async function onLockedPage<T>(
  windows: HiddenPages,
  html: string,
  screen: Size & { scale?: number },
  use: (page: HiddenPage) => Promise<T>,
): Promise<T> {
  const session = await windows.session({ name: pdfPartition });
  const page = await windows.openHiddenPage({ ...screen, session, scripts: false, allow: isHttpsPicture });
  try {
    await page.setHtml(html);
    return await use(page);
  } finally {
    await page.close();
  }
}
