import './privacy.css';
import type { PrivacyItem } from '../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { makeFormEdits, useFormEdits } from '../../../release/draft/form-edits.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { listed } from '../../../ui/labels/listed.ts';
import { useT } from '../../../ui/language/locale.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { dotted } from '../../pieces/release-words.ts';
import { useIosRelease } from '../ios-release-context.ts';
import { missingOfSection, type SectionProps, useFill } from '../listing/section-props.ts';
import { DraftWait } from '../listing/sections/draft-wait.tsx';
import { usePendingSave } from '../listing/state/pending-saves.ts';
import { YesNoField } from '../pieces/fields.tsx';
import { ReleaseSection } from '../pieces/release-section.tsx';
import { PrivacyItemList } from './privacy-item-list.tsx';
import { privacyProblem, withTrimmedNotes } from './privacy-items.ts';
import { PrivacyItemsEditor } from './privacy-items-editor.tsx';
import { usePrivacy } from './use-privacy.ts';
import { usePrivacyItemTexts } from './use-privacy-item-texts.ts';

/** The editor is open while it has a list. */
const editorList = makeFormEdits<{ list: PrivacyItem[] | null }>();

export function PrivacySection({ draft, fills }: SectionProps) {
  const t = useT(releaseMessages);
  const { dataOf } = usePrivacyItemTexts();
  const { projectId, appStore, locked, held } = useIosRelease();
  const privacy = usePrivacy(draft);
  const editor = useFormEdits(editorList, projectId, { list: null }, locked);
  const edited = editor.form?.list;
  useFill(fills, 'privacy', privacy.fill);

  async function closeWith(list: PrivacyItem[] | null) {
    const saved = await privacy.save(list && withTrimmedNotes(list));
    if (saved) editor.forget();
    return saved;
  }

  const title = t('iosr.privacy.title');
  // the list is saved whole, so one that may be out of date can't be changed
  const disabled = locked || held || privacy.busy;
  usePendingSave(
    projectId,
    title,
    edited
      ? {
          busy: privacy.busy,
          disabled: disabled || Boolean(privacyProblem(edited)),
          run: () => closeWith(edited),
        }
      : undefined,
    'privacy',
  );

  const { items, collects, custom } = appStore.privacy;
  const missing = missingOfSection(t, 'privacy', appStore);
  const mismatch = privacy.collects === 'no' && collects;
  const url = draft.value?.listing.privacyUrl.trim();
  const collected = collects
    ? `${t('iosr.privacy.nItems', { n: items.length })}: ${listed(items.map(dataOf))}`
    : t('iosr.privacy.none');
  return (
    <ReleaseSection
      title={title}
      desc={t('iosr.privacy.desc')}
      missing={missing}
      done={missing.length === 0 && !mismatch && !edited}
      summary={dotted(t(appStore.privacyDone ? 'iosr.sum.privacy' : 'iosr.sum.privacyLater'), collected)}
      locked={locked}
      busy={privacy.says}
      error={privacy.error}
    >
      {draft.value ? (
        <div className="iosr-asks">
          <p className="iosr-privacy-line">
            <span>① {t('iosr.privacy.policy')}</span>
            {url ? (
              <OutsideLink href={url}>{url}</OutsideLink>
            ) : (
              <span className="muted">{t('iosr.notYet')}</span>
            )}
          </p>
          <YesNoField
            label={`② ${t('iosr.privacy.collects')}`}
            value={privacy.collects}
            disabled={disabled}
            onChange={privacy.answer}
          />
        </div>
      ) : (
        <DraftWait draft={draft} />
      )}
      {mismatch && !privacy.busy && <p className="iosr-missing">{t('iosr.privacy.mismatch')}</p>}
      <div>
        <p className="iosr-privacy-line">
          <span>③ {t('as.privacy')}</span>
          {appStore.privacyDone ? (
            <span className="all-well">
              <Icon name="tick" />
              {t('as.privacyOk')}
            </span>
          ) : (
            <span className="muted">{t('iosr.privacy.notTold')}</span>
          )}
        </p>
        <p className="remark">{t(appStore.privacyDone ? 'iosr.privacy.told' : 'iosr.privacy.willTell')}</p>
      </div>
      {!collects && !edited && <p className="muted">{t('iosr.privacy.none')}</p>}
      {edited ? (
        <PrivacyItemsEditor
          items={edited}
          custom={custom}
          disabled={disabled}
          onChange={(list) => editor.set({ list })}
          onSave={() => closeWith(edited)}
          onCancel={editor.forget}
          onReset={() => closeWith(null)}
        />
      ) : (
        <PrivacyItemList
          items={privacy.items}
          custom={custom}
          disabled={disabled}
          locked={locked}
          onToggle={(index) =>
            privacy.save(privacy.items.map((item, at) => (at === index ? { ...item, off: !item.off } : item)))
          }
          onEdit={() => editor.set({ list: privacy.items })}
          onRedo={privacy.infer}
        />
      )}
    </ReleaseSection>
  );
}
