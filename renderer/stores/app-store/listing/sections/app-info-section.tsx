import {
  playCategories,
  type StoreLanguage,
} from '../../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { makeFormEdits } from '../../../../release/draft/form-edits.ts';
import { loadReleaseDraft, resolveSupportEmail } from '../../../../release/draft/release-draft.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { CustomSelect } from '../../../../ui/menus/select.tsx';
import { askReleaseChoice } from '../../../listing/choices/release-choice.ts';
import { contentDeclarationDefaults } from '../../../listing/content-defaults.ts';
import { dotted } from '../../../pieces/release-words.ts';
import { useIosRelease } from '../../ios-release-context.ts';
import { CountedField, YesNoField } from '../../pieces/fields.tsx';
import { ReleaseSection } from '../../pieces/release-section.tsx';
import { ReviewLoginCard } from '../../review-login/review-login-card.tsx';
import { type AppInfoForm, answered, appInfoOf, withAppInfo } from '../rules/app-info.ts';
import { audienceChoices, isAppInfoComplete } from '../rules/listing-sections.ts';
import { type SectionProps, useFill } from '../section-props.ts';
import { useListingForm } from '../state/use-listing-form.ts';
import { DraftWait } from './draft-wait.tsx';

const infoEdits = makeFormEdits<AppInfoForm>({ name: 'info', texts: ['email'] });

export function AppInfoSection({ draft, fills }: SectionProps) {
  const t = useT(releaseMessages);
  const { projectId, appStore, locked, reload } = useIosRelease();
  const saved = draft.value && appInfoOf(draft.value);
  const write = (info: Partial<AppInfoForm>) => draft.update((now) => withAppInfo(now, info));
  const { form, changes, set, store, disabled, section } = useListingForm('info', infoEdits, saved, {
    canSave: isAppInfoComplete,
    write: (info) => write({ ...info, assumed: [] }),
    confirms: true,
  });

  async function categoryFor({ category }: AppInfoForm, language: StoreLanguage, rewrite: boolean) {
    if (category && !rewrite) return category;
    const known = (await velmora.suggestReleaseListing(projectId, language)).category ?? category;
    if (known) return known;
    const [id] = await askReleaseChoice(projectId, 'category', t('release.auto.noCategory'));
    return playCategories.find((one) => one === id);
  }

  useFill(fills, 'info', (rewrite) =>
    store(async () => {
      const newest = await loadReleaseDraft(projectId);
      const info = { ...appInfoOf(newest), ...changes };
      const category = await categoryFor(info, newest.listing.language, rewrite);
      const answers = contentDeclarationDefaults(info, await velmora.releaseFeatures(projectId), category);
      await write({ ...answers, category, email: await resolveSupportEmail(info.email) });
    }, t('iosr.aiRunning')),
  );

  const asksLogin = appStore.blockers.includes('login') || appStore.blockers.includes('reviewLogin');
  return (
    <ReleaseSection
      {...section}
      desc={t('iosr.info.desc')}
      summary={saved && dotted(saved.category && t.word(`release.cat.${saved.category}`), saved.email)}
    >
      {form ? (
        <AppInfoFields form={form} disabled={disabled} set={(fields) => set(answered(form, fields))} />
      ) : (
        <DraftWait draft={draft} />
      )}
      {appStore.blockers.includes('contact') && (
        <p className="iosr-missing">
          {t(appStore.sharedAccount ? 'iosr.info.contactShared' : 'iosr.info.contact')}
        </p>
      )}
      {asksLogin && <p className="iosr-missing">{t('iosr.info.login')}</p>}
      {/* a rejection often asks for another account, or for notes */}
      {(asksLogin || appStore.stage === 'rejected') && (
        <ReviewLoginCard
          projectId={projectId}
          disabled={locked}
          sharedAccount={appStore.sharedAccount}
          quiet
          onSaved={reload}
        />
      )}
    </ReleaseSection>
  );
}

interface AppInfoFieldsProps {
  form: AppInfoForm;
  disabled: boolean;
  set(fields: Partial<AppInfoForm>): void;
}

function AppInfoFields({ form, disabled, set }: AppInfoFieldsProps) {
  const t = useT(releaseMessages);
  return (
    <>
      <div className="iosr-two">
        <div className="field">
          <span>{t('release.field.category')}</span>
          <CustomSelect
            ariaLabel={t('release.field.category')}
            placeholder={t('release.choose')}
            value={form.category}
            options={playCategories.map((value) => ({ value, label: t(`release.cat.${value}`) }))}
            disabled={disabled}
            onChange={(category) => set({ category })}
          />
        </div>
        <CountedField
          label={t('iosr.info.email')}
          hint="support@example.com"
          value={form.email}
          disabled={disabled}
          onChange={(email) => set({ email })}
        />
      </div>
      <div className="iosr-asks">
        {(['ads', 'userInteraction', 'news'] as const).map((name) => (
          <YesNoField
            key={name}
            label={t(`release.field.${name}`)}
            value={form[name]}
            assumed={form.assumed.includes(name)}
            disabled={disabled}
            onChange={(answer) => set({ [name]: answer })}
          />
        ))}
        <div className="iosr-yn">
          <span>
            {t('release.field.audience')}
            {form.assumed.includes('audience') && (
              <span className="iosr-assumed"> · {t('iosr.assumed')}</span>
            )}
          </span>
          <CustomSelect
            className="small"
            ariaLabel={t('release.field.audience')}
            placeholder={t('release.choose')}
            value={form.audience}
            options={audienceChoices.map((value) => ({ value, label: t(`release.audience.${value}`) }))}
            disabled={disabled}
            onChange={(audience) => set({ audience })}
          />
        </div>
      </div>
    </>
  );
}
