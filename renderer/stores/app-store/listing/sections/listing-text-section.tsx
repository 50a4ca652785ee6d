import { storeLanguageOptions } from '../../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { makeFormEdits } from '../../../../release/draft/form-edits.ts';
import { saveAppStoreExtras } from '../../../../release/draft/release-draft.ts';
import { RenameEntry } from '../../../../rename/rename-entry.tsx';
import { velmora } from '../../../../ui/bridge.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { CustomSelect } from '../../../../ui/menus/select.tsx';
import { storeLanguageLabel } from '../../../listing/draft-texts.ts';
import { dotted } from '../../../pieces/release-words.ts';
import { useIosRelease } from '../../ios-release-context.ts';
import { CountedField } from '../../pieces/fields.tsx';
import { ReleaseSection } from '../../pieces/release-section.tsx';
import {
  canSaveTexts,
  suggestedTexts,
  type TextForm,
  textFormOf,
  textLimits,
  textsToWrite,
  withTexts,
} from '../rules/listing-texts.ts';
import { type SectionProps, useFill } from '../section-props.ts';
import { useListingForm } from '../state/use-listing-form.ts';
import { DraftWait } from './draft-wait.tsx';

const textEdits = makeFormEdits<TextForm>({
  name: 'listing',
  texts: ['title', 'subtitle', 'description', 'keywords'],
});

export function ListingTextSection({ draft, fills }: SectionProps) {
  const t = useT(releaseMessages);
  const { projectId, appStore } = useIosRelease();
  const registered = Boolean(appStore.ascAppId);
  const saved = draft.value && textFormOf(draft.value, appStore.extras);
  async function write(texts: Partial<TextForm>) {
    await draft.update((now) => withTexts(now, texts, registered));
    await saveAppStoreExtras(projectId, (now) => ({
      subtitle: (texts.subtitle ?? now.subtitle)?.trim(),
      keywords: (texts.keywords ?? now.keywords)?.trim(),
    }));
  }
  const { form, changes, set, store, disabled, section } = useListingForm('text', textEdits, saved, {
    canSave: canSaveTexts,
    write,
  });

  useFill(fills, 'text', async (rewrite) => {
    const names = form ? textsToWrite(form, rewrite || 'language' in changes, registered) : [];
    if (!form || names.length === 0) return;
    await store(async () => {
      const texts = suggestedTexts(names, await velmora.suggestReleaseListing(projectId, form.language));
      set(texts); // they stay on the screen should saving fail
      await write({ ...changes, ...texts });
    }, t('iosr.aiRunning'));
  });

  const field = (name: keyof typeof textLimits) => ({
    value: form?.[name] ?? '',
    max: textLimits[name],
    disabled,
    onChange: (text: string) => set({ [name]: text }),
  });
  return (
    <ReleaseSection
      {...section}
      desc={t('iosr.text.desc')}
      summary={saved && dotted(saved.title, storeLanguageLabel(saved.language))}
    >
      {form ? (
        <>
          <div className="iosr-two">
            <div className="field">
              <span>{t('iosr.lang')}</span>
              <CustomSelect
                ariaLabel={t('iosr.lang')}
                value={form.language}
                options={storeLanguageOptions}
                disabled={disabled}
                onChange={(language) => set({ language })}
              />
              <p className="remark">{t('iosr.langHint')}</p>
            </div>
            {registered && saved?.title ? (
              <RenameEntry store={saved.title} />
            ) : (
              <CountedField label={t('iosr.name')} {...field('title')} />
            )}
          </div>
          <CountedField label={t('as.subtitle')} help={t('as.subtitleHint')} {...field('subtitle')} />
          <CountedField label={t('iosr.intro')} multiline {...field('description')} />
          <CountedField label={t('as.keywords')} help={t('as.keywordsHint')} {...field('keywords')} />
        </>
      ) : (
        <DraftWait draft={draft} />
      )}
    </ReleaseSection>
  );
}
