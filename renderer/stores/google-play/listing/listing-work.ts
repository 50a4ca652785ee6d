import type {
  ReleaseContent,
  ReleaseDraft,
  ReleaseListing,
} from '../../../../shared/records/publishing/release-workflow.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { currentT } from '../../../ui/language/locale.ts';
import {
  captureShotsWithProgress,
  leastScreenshots,
  mostScreenshots,
} from '../../listing/screenshots/capture-shots.ts';
import type { Wizard } from '../wizard-context.ts';

export type ListingWizard = Pick<
  Wizard,
  | 'store'
  | 'draft'
  | 'editDraft'
  | 'editWorkflow'
  | 'uploadReleaseImage'
  | 'saveDraft'
  | 'loadWorkflow'
  | 'set'
> & {
  project: Pick<Wizard['project'], 'id' | 'name'>;
};

/** The pieces of work on a listing, for its buttons and for the fill. Each builds on the newest draft, and throws. */
export function listingWork(wizard: ListingWizard) {
  const { project, editDraft, uploadReleaseImage } = wizard;
  const draft = (): ReleaseDraft => wizard.store.get().draft ?? wizard.draft;
  const title = () => draft().listing.title.trim() || project.name;
  const editListing = (fields: Partial<ReleaseListing>) =>
    editDraft((now) => ({ ...now, listing: { ...now.listing, ...fields } }));
  const editContent = (fields: Partial<ReleaseContent>) =>
    editDraft((now) => ({ ...now, content: { ...now.content, ...fields } }));

  /** Answers how many there was room for. */
  async function addScreenshots(dataUrls: readonly string[]): Promise<number> {
    let added = 0;
    for (const dataUrl of dataUrls) {
      if (draft().listing.screenshots.length >= mostScreenshots) break;
      const { ref } = await uploadReleaseImage(dataUrl);
      const { screenshots } = draft().listing;
      if (screenshots.includes(ref)) continue;
      editListing({ screenshots: [...screenshots, ref] });
      added++;
    }
    return added;
  }

  const setFeatureGraphic = async (dataUrl: string) =>
    editListing({ featureGraphic: (await uploadReleaseImage(dataUrl, 1024)).ref });

  return {
    projectId: project.id,
    draft,
    editListing,
    editContent,
    addScreenshots,
    setFeatureGraphic,

    /** Answers in words: what was added, which pages were skipped, and whether too few came of it. */
    async takeScreenshots(onProgress: (text: string) => void) {
      const t = currentT(releaseMessages);
      const request = { projectId: project.id, max: mostScreenshots, language: draft().listing.language };
      const { shots, skipped, why } = await captureShotsWithProgress(request, t, onProgress);
      const added = await addScreenshots(shots.map(({ dataUrl }) => dataUrl));
      return {
        added: t('release.autoShotsDone', { n: added }),
        skipped: skipped ? t('release.autoShotsWarn', { n: skipped, why }) : '',
        tooFew: shots.length < leastScreenshots ? t('release.autoShotsFew', { n: shots.length }) : '',
      };
    },

    drawFeatureGraphic: async () =>
      (await velmora.renderReleaseFeatureGraphic(project.id, title(), draft().listing.shortDescription))
        .dataUrl,

    /** An address that is typed meanwhile stays. */
    async hostPrivacyPolicy() {
      const { language, supportEmail, privacyUrl: before } = draft().listing;
      const { privacyUrl } = await velmora.publishReleasePrivacy(
        project.id,
        language,
        supportEmail.trim(),
        title(),
      );
      if (draft().listing.privacyUrl === before) editListing({ privacyUrl });
      wizard.editWorkflow((workflow) => ({ ...workflow, hostedPrivacyUrl: privacyUrl }));
    },
  };
}
