import type { Windows } from '../../../desktop/windows.ts';
import type {
  PlaytestResult,
  ReleaseShotsProgress,
  StoreShotsResult,
} from '../../../shared/bridge/areas/release/play-store.ts';
import { publishSourceOf } from '../../../shared/products/products.ts';
import type { PreviewState } from '../../../shared/records/preview-state.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { AppError } from '../../operations/errors.ts';
import { listSiteRoutes } from '../../preview/site-routes.ts';
import { waitForPreview } from '../../preview/wait-for-preview.ts';
import { isNativeOnly } from '../../publishing/publish-target.ts';
import { buildFeatureGraphicHtml, readAppIconDataUrl, renderFeatureGraphic } from './feature-graphic.ts';
import { runReviewPlaytest } from './review-playtest.ts';
import { captureStoreScreenshots } from './screenshots.ts';

export interface PictureParts {
  windows: Windows;
  previewState(projectId: string): PreviewState | undefined;
  startPreview(project: ProjectRecord): Promise<PreviewState>;
  report(error: Error, context: { kind: string; projectId: string; shots: number }): void;
}

export interface ShotsRequest {
  max?: number;
  language?: string;
  device?: string;
}

const readyPreview = (parts: PictureParts, project: ProjectRecord, onWait?: () => void) =>
  waitForPreview({
    state: () => parts.previewState(project.id),
    start: () => parts.startPreview(project),
    onWait,
  });

export async function captureShots(
  parts: PictureParts,
  project: ProjectRecord,
  { max: asked, language, device }: ShotsRequest,
  tell: (progress: ReleaseShotsProgress) => void,
): Promise<StoreShotsResult> {
  const { id: projectId, dir, template, languages, defaultLanguage } = project;
  if (await isNativeOnly(project)) return { shots: [], skipped: 0, nativeOnly: true };
  const preview = await readyPreview(parts, project, () =>
    tell({ projectId, done: 0, total: 0, phase: 'preview' }),
  );
  if (!preview) throw new AppError('store.shotsNeedPreview');

  const max = Math.min(8, asked || 6);
  const locale = languages?.find((one) => one === language?.split('-')[0]) ?? defaultLanguage;
  const routes = listSiteRoutes(dir, template, { max, defaultLanguage: locale });
  const onProgress = (done: number, total: number) => tell({ projectId, done, total });
  onProgress(0, Math.min(max, routes.length || max));
  const result = await captureStoreScreenshots(parts.windows, preview.url, routes, {
    max,
    locale,
    device,
    onProgress,
  });
  if (result.skipped > 0) {
    const error = new Error(`上架截图跳过 ${result.skipped} 页:${cutText(result.why?.join(';') ?? '', 300)}`);
    parts.report(error, { kind: 'store-shots', projectId, shots: result.shots.length });
  }
  return result;
}

export async function playtest(parts: PictureParts, project: ProjectRecord): Promise<PlaytestResult> {
  const { dir, template, defaultLanguage } = project;
  const nativeOnly = await isNativeOnly(project);
  const preview = nativeOnly ? undefined : await readyPreview(parts, project);
  if (!preview) {
    return {
      status: 'skipped',
      reason: nativeOnly ? 'nativeOnly' : 'noPreview',
      pages: 0,
      clicked: 0,
      problems: [],
    };
  }
  return runReviewPlaytest(
    parts.windows,
    preview.url,
    listSiteRoutes(dir, template, { max: 10, defaultLanguage }),
  );
}

export const appIcon = (project: ProjectRecord) =>
  readAppIconDataUrl(project.dir, publishSourceOf(project)?.appRoot);

export async function featureGraphic(
  { windows }: PictureParts,
  project: ProjectRecord,
  { title, tagline }: { title: string; tagline: string },
): Promise<string> {
  const html = buildFeatureGraphicHtml(
    cutText(title, 40) || project.name,
    cutText(tagline, 90),
    await appIcon(project),
  );
  return renderFeatureGraphic(windows, html);
}
