/*
 * Serves a cloud request for store pictures. The shots are captured, recompressed to JPEG one by
 * one and uploaded, and the report lists the references that the uploads gave. If there is no
 * picture at all, the report is an error that carries the first reasons.
 */
import type { JsonObject } from '../../../shared/as-object.ts';
import type { StoreShotsResult } from '../../../shared/bridge/areas/release/play-store.ts';
import type { ReleaseAsset } from '../../../shared/records/publishing/release-workflow.ts';
import { asStoreLanguage, type StoreLanguage } from '../../../shared/records/publishing/store-choices.ts';
import type { LocalTaskResult } from '../endpoints/tasks.ts';

export interface StoreShotsNeeds {
  captureShots(asked: {
    projectId: string;
    max?: number;
    language?: StoreLanguage;
    device?: 'iphone';
  }): Promise<StoreShotsResult>;
  /** Takes a JPEG in base64. */
  uploadShot(projectId: string, screenshot: string): Promise<ReleaseAsset>;
}

/**
 * Counted in bytes of the JPEG before base64, which makes it a third longer: 2,600,000 bytes
 * become 3,466,668 characters.
 */
const largestShot = 2_600_000;

/** Takes an app's store pictures and adds them to its listing's images. */
export async function runStoreShotsTask(
  { captureShots, uploadShot }: StoreShotsNeeds,
  projectId: string,
  { max, language, device }: JsonObject,
): Promise<LocalTaskResult> {
  // The options are loose JSON from the task, so a `max` or `device` that does not fit is dropped
  // and the capture goes ahead without it.
  const taken = await captureShots({
    projectId,
    max: typeof max === 'number' ? max : undefined,
    language: asStoreLanguage(language),
    device: device === 'iphone' ? device : undefined,
  });
  if (taken.nativeOnly)
    return {
      error: '这个 App 只有原生版,没有网页预览可以自动截。请用户发真机截图,再用 store_image_add 加进商店资料',
    };
  const { skipped, why = [] } = taken;
  const shots: string[] = [];
  for (const { dataUrl } of taken.shots)
    shots.push((await uploadShot(projectId, await compressScreenshot(dataUrl))).ref);
  if (shots.length > 0)
    return { result: { shots, skipped, ...(why.length > 0 && { skippedWhy: why.slice(0, 6) }) } };
  return {
    error: `一张都没截到${why.length > 0 ? `:${why.slice(0, 4).join(';')}` : '(页面报错或一直加载不出来)'}`,
  };
}

async function compressScreenshot(dataUrl: string): Promise<string> {
  const { default: sharp } = await import('sharp');
  // Only what follows the first comma is base64; without a comma, `indexOf` gives -1 and the whole
  // string is taken.
  const picture = Buffer.from(dataUrl.slice(dataUrl.indexOf(',') + 1), 'base64');
  // Each try starts again from the captured picture, so the losses of one quality do not add to
  // the next.
  for (const quality of [88, 76, 62]) {
    const jpeg = await sharp(picture).jpeg({ quality }).toBuffer();
    if (jpeg.length <= largestShot) return jpeg.toString('base64');
  }
  throw new Error('截图压缩后还是太大');
}
