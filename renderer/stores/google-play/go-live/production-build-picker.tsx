import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Radios } from '../../../ui/controls/choices.tsx';
import { shortDate } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Pill } from '../../../ui/lists/marks.tsx';
import type { ProductionCandidate } from '../rules/production-candidates.ts';

interface PickerProps {
  builds: readonly ProductionCandidate[];
  value?: string;
  onPick: (id: string) => void;
  disabled?: boolean;
}

export function ProductionBuildPicker({ builds, value, onPick, disabled }: PickerProps) {
  const t = useT(releaseMessages);
  if (!builds.length)
    return (
      <p className="muted release-need-build" role="status">
        {t('release.prodNone')}
      </p>
    );
  return (
    <div className="stack release-prod-pick" role="radiogroup" aria-label={t('release.prodBuild')}>
      <h4>{t('release.prodBuild')}</h4>
      <p className="remark">{t('release.prodPickDesc')}</p>
      <Radios
        choices={builds.map(({ id, version, testedAt, submitted }, at) => ({
          value: id,
          label: (
            <>
              <b>{version ? `v${version}` : t('store.versionUnknown')}</b>
              {at === 0 && <Pill>{t('iosr.build.latest')}</Pill>}
              <span className="muted">{t('release.prodTestedAt', { day: shortDate(testedAt) })}</span>
              {submitted && <Pill tone="success">{t('release.prodSubmitted')}</Pill>}
            </>
          ),
        }))}
        value={value}
        disabled={disabled}
        onChange={onPick}
      />
    </div>
  );
}
