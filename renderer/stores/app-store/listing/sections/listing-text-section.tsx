import { storeLanguageOptions } from '../../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { makeFormEdits, useFormEdits } from '../../../../release/draft/form-edits.ts';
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
import { type AutoFillProps, missingOfSection, type SectionProps } from '../section-props.ts';
import { usePendingSave } from '../state/pending-saves.ts';
import { useAutoFillTrigger } from '../state/use-auto-fill-trigger.ts';
import { useExtras } from '../state/use-extras.ts';
import { useSectionWork } from '../state/use-section-work.ts';
import { DraftWait } from './draft-wait.tsx';

const textEdits = makeFormEdits<TextForm>({
  name: 'listing',
  texts: ['title', 'subtitle', 'description', 'keywords'],
});

export function ListingTextSection(props: SectionProps & AutoFillProps) {
  const t = useT(releaseMessages);
  const { projectId, appStore, locked, reload } = useIosRelease();
  const { draft } = props;
  const [extras, saveExtras] = useExtras();
  const saved = draft.value && textFormOf(draft.value, extras);
  const { form, changes, dirty, set, forget } = useFormEdits(textEdits, projectId, saved, locked);
  const work = useSectionWork();
  const registered = Boolean(appStore.ascAppId);

  async function write(texts: Partial<TextForm>) {
    await draft.update((now) => withTexts(now, texts, registered));
    await saveExtras((now) => ({
      subtitle: (texts.subtitle ?? now.subtitle)?.trim(),
      keywords: (texts.keywords ?? now.keywords)?.trim(),
    }));
    forget();
    await reload();
  }

  async function fill() {
    const names = form ? textsToWrite(form, props.rewrite || 'language' in changes, registered) : [];
    if (!form || names.length === 0) return;
    await work.run(async () => {
      const texts = suggestedTexts(names, await velmora.suggestReleaseListing(projectId, form.language));
      set(texts); // they stay on the screen should saving fail
      await write({ ...changes, ...texts });
    }, t('iosr.aiRunning'));
  }
  useAutoFillTrigger(props.trigger, Boolean(form) && !work.busy, fill, props.onAutoEnd);

  const title = t('iosr.text.title');
  const missing = missingOfSection(t, 'text', appStore);
  const disabled = locked || work.busy;
  const save =
    form && dirty
      ? {
          label: t('iosr.save'),
          busy: work.busy && !work.says,
          disabled: disabled || !canSaveTexts(form),
          run: () => work.run(() => write(changes)),
        }
      : undefined;
  usePendingSave(projectId, title, save, 'text');
  const field = (name: keyof typeof textLimits) => ({
    value: form?.[name] ?? '',
    max: textLimits[name],
    disabled,
    onChange: (text: string) => set({ [name]: text }),
  });
  return (
    <ReleaseSection
      title={title}
      desc={t('iosr.text.desc')}
      missing={missing}
      done={missing.length === 0 && !dirty}
      summary={saved && dotted(saved.title, storeLanguageLabel(saved.language))}
      locked={locked}
      busy={work.says}
      error={work.error}
      save={save}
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
