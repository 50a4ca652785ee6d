import { useState } from 'react';
import type { ReleaseContent } from '../../../../shared/records/publishing/release-workflow.ts';
import type { PrivacyItem } from '../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { generatePrivacyPolicy, saveAppStoreExtras } from '../../../release/draft/release-draft.ts';
import { velmora } from '../../../ui/bridge.ts';
import { useT } from '../../../ui/language/locale.ts';
import { collectedDataDetails } from '../../listing/content-defaults.ts';
import type { ReleaseT } from '../../pieces/release-words.ts';
import { useIosRelease } from '../ios-release-context.ts';
import type { LiveDraft } from '../listing/state/use-release-draft.ts';
import { useSectionWork } from '../listing/state/use-section-work.ts';
import { collectionOf } from './privacy-items.ts';

/** What the privacy section shows and does. */
export function usePrivacy(draft: LiveDraft) {
  const t = useT(releaseMessages);
  const { projectId, appStore, reload } = useIosRelease();
  const [chosen, setChosen] = useState<'yes' | 'no'>();
  // apart, so that the policy's failure is still told while the list is worked out
  const policy = useSectionWork();
  const work = useSectionWork();

  const writeContent = (fields: Partial<ReleaseContent>) =>
    draft.update((now) => ({ ...now, content: { ...now.content, ...fields } }));

  async function saveList(privacyItems: PrivacyItem[] | null) {
    await saveAppStoreExtras(projectId, { privacyItems });
    if (privacyItems) await writeContent({ dataCollection: collectionOf(privacyItems) });
    await reload();
  }

  async function guess() {
    if (draft.value?.content.dataCollection !== 'unknown') return;
    await writeContent(await guessDataCollection(projectId, t));
    await reload();
  }

  const infer = () =>
    work.run(async () => {
      try {
        await saveList(await velmora.appPrivacySuggest(projectId));
      } catch (failure) {
        await guess().catch(() => {}); // the first failure is the one to tell
        throw failure;
      }
    }, t('iosr.privacy.itemsRunning'));

  return {
    items: appStore.extras.privacyItems ?? appStore.privacy.items,
    collects: chosen ?? draft.value?.content.dataCollection,
    busy: policy.busy || work.busy,
    says: policy.says ?? work.says,
    error: [policy.error, work.error].find(Boolean),
    infer,
    /** Null returns to the list that the cloud derives. */
    save: (items: PrivacyItem[] | null) => work.run(() => saveList(items), t('iosr.privacy.saving')),
    async answer(dataCollection: 'yes' | 'no') {
      setChosen(dataCollection);
      const saved = await work.run(() => writeContent({ dataCollection }).then(reload));
      setChosen(undefined);
      if (!saved) draft.reload();
    },
    async fill(rewrite: boolean) {
      const { value, update } = draft;
      if (value && !value.listing.privacyUrl.trim())
        await policy.run(
          () => generatePrivacyPolicy(projectId, value, t('iosr.thisApp'), update).then(reload),
          t('iosr.privacy.genRunning'),
        );
      if (rewrite || !appStore.privacy.custom) await infer();
    },
  };
}

/** A rough answer from the app's features. In an app that was made elsewhere, finding none proves nothing. */
async function guessDataCollection(
  projectId: string,
  t: ReleaseT,
): Promise<Pick<ReleaseContent, 'dataCollection' | 'dataDetails'>> {
  const features = await velmora.releaseFeatures(projectId);
  const dataDetails = collectedDataDetails({ ...features, auth: features.auth || features.loginLikely }, t);
  return { dataCollection: dataDetails ? 'yes' : features.external ? 'unknown' : 'no', dataDetails };
}
