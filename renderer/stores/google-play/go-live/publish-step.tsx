import './go-live.css';
import { localeTags } from '../../../../shared/messages/languages.ts';
import type { ReleaseWorkflow } from '../../../../shared/records/publishing/release-workflow.ts';
import { closedTestFigures } from '../../../../shared/release/closed-test.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Radios } from '../../../ui/controls/choices.tsx';
import { shortDate } from '../../../ui/labels/dates.ts';
import { useLocale, useT } from '../../../ui/language/locale.ts';
import { Pill } from '../../../ui/lists/marks.tsx';
import { stripTrailingNote } from '../../../ui/panel/section-tabs.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { regionNames } from '../../listing/markets/market-tables.ts';
import { ReleaseMore } from '../pieces/release-more.tsx';
import { useWizard } from '../wizard-context.ts';

function accessKey(workflow: ReleaseWorkflow) {
  const { requirements } = workflow;
  if (!requirements || requirements.closedTestRequired === false) return undefined;
  if (requirements.productionAccess) return 'release.prodAccessGranted';
  const { days = 0, needDays } = closedTestFigures(workflow);
  const daysMet = days >= needDays;
  return daysMet && requirements.productionAccess !== false
    ? 'release.prodAccessUnknown'
    : 'release.prodAccessPending';
}

const releasedCodes = ({ play }: ReleaseWorkflow) =>
  (play?.tracks?.find(({ track }) => track === 'production')?.releases ?? [])
    .flatMap(({ status, versionCodes }) => (status === 'completed' ? versionCodes : []))
    .join(', ');

function Summary() {
  const t = useT(releaseMessages);
  const { workflow, draft, stepDone } = useWizard();
  const countries = regionNames(draft.markets.production, localeTags[useLocale()]);
  const rows = [
    [stripTrailingNote(t('release.field.title')), draft.listing.title],
    [t('markets.productionTitle'), countries || t('markets.choose')],
    [t('store.blockedPackage'), workflow.package],
    [t('release.reviewTitle'), t(stepDone.check ? 'release.reviewVerified' : 'release.reviewWaiting')],
  ];
  return (
    <dl className="release-summary">
      {rows.map(([name, value]) => (
        <div key={name}>
          <dt>{name}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

/** Sums the release up and sends a tested build out to everybody. */
export function PublishStep() {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const { workflow, candidate, isBusy, readOnly, blockedReason } = wizard;
  const ready = wizard.isClosedTest && workflow.productionReady;
  const access = accessKey(workflow);
  return (
    <div className="pair">
      <div className="part">
        <h3>{t('release.publishTitle')}</h3>
        <p className="muted">{t('release.fullScope')}</p>
        <Summary />
      </div>
      <div className="part">
        {workflow.fullyReleased ? (
          <Says sign="out" title={`${t('release.productionExists')} ${releasedCodes(workflow)}`} />
        ) : (
          <>
            <ProductionBuildPicker />
            {access && (
              <Says sign={workflow.requirements?.productionAccess ? 'passed' : 'waiting'} title={t(access)} />
            )}
          </>
        )}
        {blockedReason && <p className="remark">{t(blockedReason)}</p>}
        {!ready && <p className="muted">{t('release.productionBlocked')}</p>}
        {!candidate?.submitted && !readOnly && (
          <div className="acts">
            <Button
              look="primary"
              disabled={isBusy || wizard.dirty || !candidate || !ready}
              onClick={() => wizard.submitTrack('production')}
            >
              {t('release.submitFull')}
            </Button>
            <small>{t('release.afterSubmit')}</small>
          </div>
        )}
        <ReleaseMore />
      </div>
    </div>
  );
}

function ProductionBuildPicker() {
  const t = useT(releaseMessages);
  const { prodBuilds, candidate, isBusy, readOnly, set } = useWizard();
  if (!prodBuilds?.length)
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
        choices={prodBuilds.map(({ id, version, testedAt, submitted }, at) => ({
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
        value={candidate?.id}
        disabled={isBusy || readOnly}
        onChange={(prodBuildId) => set({ prodBuildId })}
      />
    </div>
  );
}
