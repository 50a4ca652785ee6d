import type { StoreLanguage } from '../../../../shared/records/publishing/store-choices.ts';
import { velmora } from '../../../ui/bridge.ts';
import { UserError } from '../../../ui/errors/friendly-error.ts';
import type { ReleaseT } from '../../pieces/release-words.ts';
import { ReleaseChoiceCancelled } from '../choices/release-choice.ts';

/** What Google Play takes. */
export const leastScreenshots = 2;
export const mostScreenshots = 8;

/** No browser can show the app, so its screenshots are left to the person. */
export class NativeOnlyError extends ReleaseChoiceCancelled {}

const wordedReasons = ['error', 'loading', 'timeout'];

/** Each entry is `path: reason`. */
export function shotSkipSummary(why: readonly string[] | undefined, t: ReleaseT): string {
  if (!why?.length) return '';
  const pages = why
    .slice(0, 4)
    .map((entry) =>
      entry.replace(
        /: (.*)$/s,
        (_all, reason: string) =>
          `(${wordedReasons.includes(reason) ? t.built(`release.shotsWhy.${reason}`) : reason})`,
      ),
    );
  return `\n${t('release.shotsWhy.prefix')}${pages.join(';')}${why.length > 4 ? '…' : ''}`;
}

export async function captureShotsWithProgress(
  {
    projectId,
    max,
    language,
    device,
  }: { projectId: string; max: number; language: StoreLanguage; device?: 'iphone' },
  t: ReleaseT,
  onProgress?: (text: string) => void,
) {
  const stop = velmora.onReleaseShotsProgress(({ projectId: of, phase, done, total }) => {
    if (of !== projectId) return;
    onProgress?.(
      phase === 'preview' ? t('release.auto.waitPreview') : t('release.auto.shotsProgress', { done, total }),
    );
  });
  const result = await velmora.captureReleaseShots(projectId, max, language, device).finally(stop);
  if (result.nativeOnly) throw new NativeOnlyError(t('release.autoShotsNative'));
  const why = shotSkipSummary(result.why, t);
  if (!result.shots.length && result.skipped)
    throw new UserError(t('release.autoShotsAllBad', { n: result.skipped, why }));
  return { ...result, why };
}
