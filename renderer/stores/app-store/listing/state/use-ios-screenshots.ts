import { useState } from 'react';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { saveAppStoreExtras } from '../../../../release/draft/release-draft.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { UserError } from '../../../../ui/errors/friendly-error.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { readDataUrl } from '../../../../ui/read-data-url.ts';
import { captureShotsWithProgress, NativeOnlyError } from '../../../listing/screenshots/capture-shots.ts';
import { croppedJpeg } from '../../../listing/screenshots/scaled-jpeg.ts';
import { useIosRelease } from '../../ios-release-context.ts';
import { useSectionWork } from './use-section-work.ts';

export const mostIosScreenshots = 10;
const capturedShots = 6;
const previewWaitSeconds = 120;
/** Apple scales this one down for all smaller iPhones. */
const iphoneScreen = { width: 1290, height: 2796 };

/** The listing's screenshots, and the ways to change them. */
export function useIosScreenshots() {
  const t = useT(releaseMessages);
  const { projectId, appStore, reload } = useIosRelease();
  const refs = appStore.extras.screenshots ?? [];
  const [note, setNote] = useState('');
  const [warning, setWarning] = useState('');
  const [simulatorSignal, setSimulatorSignal] = useState(0);
  const work = useSectionWork();

  const run = (job: () => Promise<unknown>, says?: string) => {
    setNote('');
    setWarning('');
    return work.run(job, says);
  };

  async function store(dataUrls: readonly string[], how: 'append' | 'replace') {
    const added: string[] = [];
    for (const dataUrl of dataUrls.slice(0, mostIosScreenshots)) {
      const jpeg = await croppedJpeg(dataUrl, iphoneScreen);
      added.push((await velmora.uploadReleaseScreenshot(projectId, jpeg)).ref);
    }
    const { screenshots } = await saveAppStoreExtras(projectId, (now) => {
      const kept = (how === 'append' && now.screenshots) || [];
      return { screenshots: [...new Set([...kept, ...added])].slice(0, mostIosScreenshots) };
    });
    setNote(t('as.shotsDone', { n: screenshots?.length ?? 0 }));
    await reload();
  }

  async function capture(by: 'click' | 'fill') {
    const wanted = { projectId, max: capturedShots, language: appStore.language, device: 'iphone' } as const;
    try {
      const { shots, skipped, why } = await captureShotsWithProgress(wanted, t, setNote).finally(() =>
        setNote(''),
      );
      if (shots.length === 0) throw new UserError(t('release.autoNeedPreview', { n: previewWaitSeconds }));
      if (skipped) setWarning(t('release.autoShotsWarn', { n: skipped, why }));
      await store(
        shots.map(({ dataUrl }) => dataUrl),
        'replace',
      );
    } catch (failure) {
      if (!(failure instanceof NativeOnlyError)) throw failure;
      if (by === 'fill') return;
      setNote(t('iosr.shots.native'));
      setSimulatorSignal((now) => now + 1);
    }
  }

  return {
    shots: refs.map((ref) => ({ ref, url: appStore.assets.find((asset) => asset.ref === ref)?.url })),
    note,
    simulatorSignal,
    busy: work.busy,
    says: work.says,
    error: work.error || warning,
    capture: (by: 'click' | 'fill') => run(() => capture(by), t('as.shotsRunning')),
    upload: (files: readonly File[]) =>
      run(async () => {
        const fitting = files.slice(0, mostIosScreenshots - refs.length);
        await store(await Promise.all(fitting.map(readDataUrl)), 'append');
      }, t('iosr.privacy.saving')),
    /** Fails to its caller. */
    replace: (dataUrls: readonly string[]) => store(dataUrls, 'replace'),
    remove: (ref: string) =>
      run(async () => {
        await saveAppStoreExtras(projectId, (now) => ({
          screenshots: now.screenshots?.filter((one) => one !== ref),
        }));
        await reload();
      }),
  };
}
