import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { makeFormEdits } from '../../../../release/draft/form-edits.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { useIosRelease } from '../../ios-release-context.ts';
import { CountedField } from '../../pieces/fields.tsx';
import { ReleaseSection } from '../../pieces/release-section.tsx';
import { useListingForm } from '../state/use-listing-form.ts';
import type { LiveDraft } from '../state/use-release-draft.ts';
import { DraftWait } from './draft-wait.tsx';

const whatsNewEdits = makeFormEdits<{ text: string }>({ name: 'whatsNew', texts: ['text'] });

export function WhatsNewSection({ draft }: { draft: LiveDraft }) {
  const t = useT(releaseMessages);
  const { liveVersion = '' } = useIosRelease().appStore;
  const saved = draft.value && { text: draft.value.listing.whatsNew ?? '' };
  const { form, set, disabled, section } = useListingForm('whatsNew', whatsNewEdits, saved, {
    canSave: ({ text }) => text.trim() !== '',
    write: ({ text }) =>
      draft.update((now) => ({ ...now, listing: { ...now.listing, whatsNew: text?.trim() } })),
  });
  return (
    <ReleaseSection {...section} desc={t('iosr.whatsNew.desc', { v: liveVersion })} summary={saved?.text}>
      {form ? (
        <CountedField
          label={t('iosr.whatsNew.label')}
          hint={t('iosr.whatsNew.hint')}
          value={form.text}
          max={4000}
          multiline
          disabled={disabled}
          onChange={(text) => set({ text })}
        />
      ) : (
        <DraftWait draft={draft} />
      )}
    </ReleaseSection>
  );
}
