import {
  playCategories,
  type StoreLanguage,
} from '../../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { makeFormEdits, useFormEdits } from '../../../../release/draft/form-edits.ts';
import { loadReleaseDraft, resolveSupportEmail } from '../../../../release/draft/release-draft.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { useT, windowLocale } from '../../../../ui/language/locale.ts';
import { askReleaseChoice } from '../../../listing/choices/release-choice.ts';
import { contentDeclarationDefaults } from '../../../listing/content-defaults.ts';
import { dotted } from '../../../pieces/release-words.ts';
import { useIosRelease } from '../../ios-release-context.ts';
import { ReleaseSection } from '../../pieces/release-section.tsx';
import { ReviewLoginCard } from '../../review-login/review-login-card.tsx';
import { type AppInfoForm, answered, appInfoOf, withAppInfo } from '../rules/app-info.ts';
import { isAppInfoComplete } from '../rules/listing-sections.ts';
import { type AutoFillProps, missingOfSection, type SectionProps } from '../section-props.ts';
import { usePendingSave } from '../state/pending-saves.ts';
import { useAutoFillTrigger } from '../state/use-auto-fill-trigger.ts';
import { useSectionWork } from '../state/use-section-work.ts';
import { AppInfoFields } from './app-info-fields.tsx';
import { DraftWait } from './draft-wait.tsx';

const infoEdits = makeFormEdits<AppInfoForm>({ name: 'info', texts: ['email'] });

export function AppInfoSection(props: SectionProps & AutoFillProps) {
  const t = useT(releaseMessages);
  const { projectId, appStore, locked, reload } = useIosRelease();
  const { draft } = props;
  const saved = draft.value && appInfoOf(draft.value);
  const { form, changes, dirty, set, forget } = useFormEdits(infoEdits, projectId, saved, locked);
  const work = useSectionWork();

  async function write(info: Partial<AppInfoForm>) {
    await draft.update((now) => withAppInfo(now, info));
    forget();
    await reload();
  }

  async function categoryFor({ category }: AppInfoForm, language: StoreLanguage) {
    if (category && !props.rewrite) return category;
    const known = (await velmora.suggestReleaseListing(projectId, language)).category ?? category;
    if (known) return known;
    const [id] = await askReleaseChoice(projectId, 'category', windowLocale(), t('release.auto.noCategory'));
    return playCategories.find((one) => one === id);
  }

  async function fill() {
    const newest = await loadReleaseDraft(projectId);
    const info = { ...appInfoOf(newest), ...changes };
    const category = await categoryFor(info, newest.listing.language);
    const answers = contentDeclarationDefaults(info, await velmora.releaseFeatures(projectId), category);
    await write({ ...answers, category, email: await resolveSupportEmail(info.email) });
  }
  const startFill = () => work.run(fill, t('iosr.aiRunning'));
  useAutoFillTrigger(props.trigger, Boolean(form) && !work.busy, startFill, props.onAutoEnd);

  const title = t('iosr.info.title');
  const missing = missingOfSection(t, 'info', appStore);
  const save =
    form && !locked
      ? {
          label: t('iosr.confirmSave'),
          busy: work.busy && !work.says,
          disabled: work.busy || !isAppInfoComplete(form),
          run: () => work.run(() => write({ ...changes, assumed: [] })),
        }
      : undefined;
  usePendingSave(projectId, title, dirty ? save : undefined, 'info');
  const asksLogin = appStore.blockers.includes('login') || appStore.blockers.includes('reviewLogin');
  return (
    <ReleaseSection
      title={title}
      desc={t('iosr.info.desc')}
      missing={missing}
      done={missing.length === 0 && !dirty}
      summary={saved && dotted(saved.category && t.word(`release.cat.${saved.category}`), saved.email)}
      locked={locked}
      busy={work.says}
      error={work.error}
      save={save}
    >
      {form ? (
        <AppInfoFields
          form={form}
          disabled={locked || work.busy}
          set={(fields) => set(answered(form, fields))}
        />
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
