import { getQualitySettings } from '../../../models/quality-settings.ts';
import { desktopView, phoneView } from '../../../preview/pages/inspection.ts';
import { listSiteRoutes } from '../../../preview/site-routes.ts';
import type { QualityContext } from '../quality-context.ts';
import type { CrawlResult } from '../results.ts';
import { notOpenedNote, pageNote, problemText, readyUrl } from './findings.ts';

const maxPages = 8;
const mostClickedPages = 4;

export interface CrawlOptions
  extends Pick<QualityContext, 'projectDir' | 'template' | 'inspector' | 'preview'> {
  mobile?: boolean;
  defaultLanguage?: string;
  signal?: AbortSignal;
}

/** Opens the product's pages one after another, and clicks the harmless buttons of the first ones. */
export async function crawlPreview(options: CrawlOptions): Promise<CrawlResult> {
  const { projectDir, template, inspector, preview, mobile, defaultLanguage, signal } = options;
  const url = readyUrl(preview);
  if (!inspector || !url) return { pages: 0, output: '', clicks: 0 };
  const { origin, pathname: frontPage } = new URL(url);
  const look = { ...(mobile ? phoneView : desktopView), noScreenshot: true, signal };
  const clickedPages = getQualitySettings().clickSmoke === false ? 0 : mostClickedPages;
  // Grows by the links that are found while it is walked.
  const routes = new Set(
    listSiteRoutes(projectDir, template, { max: maxPages, defaultLanguage }).map((route) =>
      route === '/' ? frontPage : encodedPath(route),
    ),
  );
  const clicked = new Set<string>();
  const notes: string[] = [];
  let pages = 0;

  for (const route of routes) {
    if (pages === maxPages || signal?.aborted) break;
    const clickThrough = pages++ < clickedPages ? { max: 5, skip: [...clicked] } : undefined;
    try {
      const report = await inspector(origin + route, { ...look, clickThrough });
      for (const text of report.clicked ?? []) clicked.add(text);
      notes.push(pageNote(route, report, 6));
      for (const link of report.links) {
        const target = URL.parse(link, origin);
        if (target?.origin === origin) routes.add(target.pathname);
      }
    } catch (error) {
      if (!signal?.aborted) notes.push(notOpenedNote(route, error));
    }
  }
  return { pages, output: problemText(preview.buildErrors(), notes), clicks: clicked.size };
}

/** As a link to it would spell it, so that no page is opened twice. */
const encodedPath = (route: string) => new URL(route, 'http://localhost').pathname;
