import { localeTags } from '../../../../../shared/messages/languages.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { makeFormEdits } from '../../../../release/draft/form-edits.ts';
import { loadReleaseDraft, saveAppStoreExtras } from '../../../../release/draft/release-draft.ts';
import { Radios } from '../../../../ui/controls/choices.tsx';
import { useLocale, useT } from '../../../../ui/language/locale.ts';
import { MarketPicker } from '../../../listing/markets/market-picker.tsx';
import { regionNames } from '../../../listing/markets/market-tables.ts';
import { useIosRelease } from '../../ios-release-context.ts';
import { ReleaseSection } from '../../pieces/release-section.tsx';
import { useListingForm } from '../state/use-listing-form.ts';

const regionEdits = makeFormEdits<{ territories: string[] | null }>();
const namedInSummary = 3;

export function RegionsSection() {
  const t = useT(releaseMessages);
  const { projectId, appStore } = useIosRelease();
  const tag = localeTags[useLocale()];
  const stored = appStore.extras.territories ?? null;
  const { form, set, run, disabled, section } = useListingForm(
    'regions',
    regionEdits,
    { territories: stored },
    {
      canSave: ({ territories }) => territories?.length !== 0,
      write: (changes) => saveAppStoreExtras(projectId, changes),
    },
  );
  const territories = form?.territories ?? null;

  async function limit() {
    const countries = stored ?? (await loadReleaseDraft(projectId)).markets.production;
    set({ territories: countries.length > 0 ? countries : ['ID'] });
  }

  function summary(): string {
    if (!stored) return t('iosr.regions.all');
    const names = regionNames(stored.slice(0, namedInSummary), tag);
    return stored.length > namedInSummary ? t('iosr.regions.some', { names, n: stored.length }) : names;
  }

  const { title } = section;
  return (
    <ReleaseSection {...section} desc={t('iosr.regions.desc')} summary={summary()}>
      <div className="acts" role="radiogroup" aria-label={title}>
        <Radios
          value={territories ? 'only' : 'all'}
          choices={[
            { value: 'all', label: t('iosr.regions.all') },
            { value: 'only', label: t('iosr.regions.only') },
          ]}
          disabled={disabled}
          onChange={(choice) => (choice === 'all' ? set({ territories: null }) : run(limit))}
        />
      </div>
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
