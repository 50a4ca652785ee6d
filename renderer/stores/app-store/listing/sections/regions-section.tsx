import { localeTags } from '../../../../../shared/messages/languages.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { makeFormEdits, useFormEdits } from '../../../../release/draft/form-edits.ts';
import { loadReleaseDraft } from '../../../../release/draft/release-draft.ts';
import { useLocale, useT } from '../../../../ui/language/locale.ts';
import { MarketPicker } from '../../../listing/markets/market-picker.tsx';
import { regionNames } from '../../../listing/markets/market-tables.ts';
import { useIosRelease } from '../../ios-release-context.ts';
import { RadioRow } from '../../pieces/radio-row.tsx';
import { ReleaseSection } from '../../pieces/release-section.tsx';
import { usePendingSave } from '../state/pending-saves.ts';
import { useExtras } from '../state/use-extras.ts';
import { useSectionWork } from '../state/use-section-work.ts';

const regionEdits = makeFormEdits<{ territories: string[] | null }>();
const namedInSummary = 3;

export function RegionsSection() {
  const t = useT(releaseMessages);
  const { projectId, locked, reload } = useIosRelease();
  const tag = localeTags[useLocale()];
  const [extras, saveExtras] = useExtras();
  const stored = extras.territories ?? null;
  const { form, dirty, set, forget } = useFormEdits(regionEdits, projectId, { territories: stored }, locked);
  const territories = form?.territories ?? null;
  const work = useSectionWork();

  async function limit() {
    const countries = stored ?? (await loadReleaseDraft(projectId)).markets.production;
    set({ territories: countries.length > 0 ? countries : ['ID'] });
  }

  async function write() {
    await saveExtras({ territories });
    forget();
    await reload();
  }

  function summary(): string {
    if (!stored) return t('iosr.regions.all');
    const names = regionNames(stored.slice(0, namedInSummary), tag);
    return stored.length > namedInSummary ? t('iosr.regions.some', { names, n: stored.length }) : names;
  }

  const title = t('iosr.regions.title');
  const disabled = locked || work.busy;
  const save = dirty
    ? {
        label: t('iosr.save'),
        busy: work.busy,
        disabled: territories?.length === 0,
        run: () => work.run(write),
      }
    : undefined;
  usePendingSave(projectId, title, save);
  return (
    <ReleaseSection
      title={title}
      desc={t('iosr.regions.desc')}
      done={!dirty}
      summary={summary()}
      locked={locked}
      error={work.error}
      save={save}
    >
      <RadioRow
        label={title}
        value={territories ? 'only' : 'all'}
        choices={{ all: t('iosr.regions.all'), only: t('iosr.regions.only') }}
        disabled={disabled}
        onChange={(choice) => (choice === 'all' ? set({ territories: null }) : work.run(limit))}
      />
      {territories && (
        <MarketPicker
          title={title}
          value={territories}
          disabled={disabled}
          onChange={(codes) => set({ territories: codes })}
        />
      )}
    </ReleaseSection>
  );
}
