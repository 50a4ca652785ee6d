import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { useT } from '../../../ui/language/locale.ts';
import { croppedPng } from '../../listing/screenshots/scaled-jpeg.ts';
import { useWizard } from '../wizard-context.ts';
import { listingWork } from './listing-work.ts';

/** Of Google Play's feature graphic. */
const graphicSize = { width: 1024, height: 500 };

const pickedImages = async () =>
  (await velmora.pickImages())
    .filter(({ mediaType }) => mediaType.startsWith('image/'))
    .map(({ dataUrl }) => dataUrl);

/** The wizard, and what the listing's buttons do. A failure becomes the wizard's error. */
export function useListing() {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const { set, attempt, whileSaving, saveDraft, loadWorkflow } = wizard;
  const work = listingWork(wizard);

  async function asImageJob(imageJob: 'feature' | 'shots', job: () => Promise<void>) {
    if (wizard.store.get().imageJob) return;
    set({ imageJob, notice: '' });
    await attempt(job);
    set({ imageJob: undefined });
  }

  return {
    ...wizard,
    editListing: work.editListing,
    editContent: work.editContent,
    /** No more pictures can be asked for just now. */
    occupied: wizard.isBusy || Boolean(wizard.imageJob || wizard.readOnly),

    pickScreenshots: () => whileSaving(async () => work.addScreenshots(await pickedImages())),
    addSimulatorShots: async (dataUrls: string[]) =>
      set({ notice: t('release.autoShotsDone', { n: await work.addScreenshots(dataUrls) }) }),
    captureScreenshots: () =>
      asImageJob('shots', async () => {
        const { added, skipped, tooFew } = await work
          .takeScreenshots((notice) => set({ notice }))
          .finally(() => set({ notice: '' }));
        set({ notice: added, error: skipped || tooFew });
      }),
    makeFeatureGraphic: () =>
      asImageJob('feature', async () => work.setFeatureGraphic(await work.drawFeatureGraphic())),
    uploadFeatureGraphic: () =>
      asImageJob('feature', async () => {
        const [first] = await pickedImages();
        if (first) await work.setFeatureGraphic(await croppedPng(first, graphicSize));
      }),

    async makePrivacyPolicy() {
      set({ autoFilling: true, notice: '' });
      await attempt(async () => {
        await work.hostPrivacyPolicy();
        await saveDraft();
        set({ notice: t('release.privacyGenerated') });
        await loadWorkflow();
      });
      set({ autoFilling: false });
    },
    makeReviewLogin: () =>
      attempt(async () => {
        work.editContent({ reviewLogin: await velmora.createReviewLogin(wizard.project.id) });
        await saveDraft();
        await loadWorkflow();
      }),
  };
}
