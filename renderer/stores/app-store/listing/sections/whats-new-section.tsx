import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { makeFormEdits, useFormEdits } from '../../../../release/draft/form-edits.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { useIosRelease } from '../../ios-release-context.ts';
import { CountedField } from '../../pieces/fields.tsx';
import { ReleaseSection } from '../../pieces/release-section.tsx';
import type { SectionProps } from '../section-props.ts';
import { usePendingSave } from '../state/pending-saves.ts';
import { useSectionWork } from '../state/use-section-work.ts';
import { DraftWait } from './draft-wait.tsx';

const whatsNewEdits = makeFormEdits<{ text: string }>({ name: 'whatsNew', texts: ['text'] });

export function WhatsNewSection({ draft }: SectionProps) {
  const t = useT(releaseMessages);
  const { projectId, appStore, locked, reload } = useIosRelease();
  const saved = draft.value && { text: draft.value.listing.whatsNew ?? '' };
  const { form, dirty, set, forget } = useFormEdits(whatsNewEdits, projectId, saved, locked);
  const work = useSectionWork();
  const whatsNew = form?.text.trim();

  async function write() {
    await draft.update((now) => ({ ...now, listing: { ...now.listing, whatsNew } }));
    forget();
    await reload();
  }

  const title = t('iosr.whatsNew.title');
  const isMissing = appStore.blockers.includes('whatsNew');
  const save = dirty
    ? { label: t('iosr.save'), busy: work.busy, disabled: !whatsNew, run: () => work.run(write) }
    : undefined;
  usePendingSave(projectId, title, save, 'whatsNew');
  return (
    <ReleaseSection
      title={title}
      desc={t('iosr.whatsNew.desc', { v: appStore.liveVersion ?? '' })}
      missing={isMissing && !whatsNew ? [t('iosr.field.whatsNew')] : []}
      done={!isMissing && !dirty}
      summary={saved?.text}
      locked={locked}
      error={work.error}
      save={save}
    >
      {form ? (
        <CountedField
          label={t('iosr.whatsNew.label')}
          hint={t('iosr.whatsNew.hint')}
          value={form.text}
          max={4000}
          multiline
          disabled={locked || work.busy}
          onChange={(text) => set({ text })}
        />
      ) : (
        <DraftWait draft={draft} />
      )}
    </ReleaseSection>
  );
}
