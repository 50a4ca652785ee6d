import { closedTestFigures, prodAccessSender } from '../../../../shared/release/closed-test.ts';
import { prodAccessMessages } from '../../../messages/prod-access/prod-access-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { useAnnounceReleaseChange } from '../../../release/caches/release-change.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { Fold } from '../../../ui/controls/fold.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';
import { isSame } from '../../listing/draft-changes.ts';
import { MarketPicker } from '../../listing/markets/market-picker.tsx';
import { ClosedTestProgress } from '../closed-test/closed-test-progress.tsx';
import { approvalWaitText } from '../pieces/approval-wait.ts';
import { ProductionAccessPanel } from '../production/production-access-panel.tsx';
import { stepNumber } from '../rules/steps.ts';
import { useWizard } from '../wizard-context.ts';

/** Until Google grants production access there is nothing to check, only the test and then the application. */
function ProductionLockedStep() {
  const t = useT(releaseMessages);
  const access = useT(prodAccessMessages);
  const wizard = useWizard();
  const { project, workflow, productionGateMet: met } = wizard;
  const { needPeople: testers, needDays: days } = closedTestFigures(workflow);
  const n = stepNumber('test');
  useAnnounceReleaseChange(project.id, prodAccessSender(wizard.prodAccessTaskStatus));
  return (
    <div className="part narrow">
      <h3>{met ? access('pa.lockedH') : t('release.reviewTitle')}</h3>
      {!met && (
        <div className="stack">
          <p role="status">
            <b>{t('release.reviewLockedNow', { n })}</b>
          </p>
          <p className="muted">{t('release.reviewLockedWhy', { testers, days })}</p>
          <Fold summary={t('release.reviewLockedMoreH')}>
            <p className="muted">{t('release.reviewLockedMore')}</p>
          </Fold>
        </div>
      )}
      <ClosedTestProgress questionBelow={met} />
      <ProductionAccessPanel />
      <div className="acts">
        <Button onClick={() => wizard.selectStep('test')}>{t('release.goStepN', { n })}</Button>
      </div>
    </div>
  );
}

function ProductionMarkets() {
  const t = useT(releaseMessages);
  const { workflow, draft, dirty, isBusy, readOnly, editDraft } = useWizard();
  const { test, production } = draft.markets;
  const disabled = isBusy || Boolean(readOnly);
  const choose = (codes: string[]) =>
    editDraft((now) => ({ ...now, markets: { ...now.markets, production: codes } }));
  return (
    <div className="part">
      <MarketPicker
        title={t('markets.productionTitle')}
        value={production}
        disabled={disabled}
        onChange={choose}
      />
      {test.length > 0 && !isSame(test, production) && (
        <p>
          <LinkButton disabled={disabled} onClick={() => choose([...test])}>
            {t('markets.copyTest')}
          </LinkButton>
        </p>
      )}
      <p className="remark">
        {t(!dirty && workflow.productionMarketsApplied ? 'markets.applied' : 'markets.productionHint')}
      </p>
    </div>
  );
}

function ReviewState() {
  const t = useT(releaseMessages);
  const { workflow, isClosedTest, dirty, reviewInFlight, ownerName } = useWizard();
  const { review } = workflow;
  if (isClosedTest && workflow.reviewApproved && !dirty)
    return <Says sign="passed" title={t('release.reviewVerified')} />;
  if (review?.status === 'failed')
    return (
      <Says
        sign="failed"
        title={t('release.task.failed')}
        note={<ReleaseErrorText raw={review.error} fallback={t('release.sync.unknown')} />}
      />
    );
  if (!review || !reviewInFlight) return <Says sign="empty" title={t('release.reviewWaiting')} />;
  return (
    <Says
      sign={review.status === 'pending' ? 'waiting' : 'working'}
      title={
        review.status === 'pending'
          ? approvalWaitText(t, review, { self: workflow.canApprove, name: ownerName })
          : t.word(`release.task.${review.status}`)
      }
    />
  );
}

function ReviewStep() {
  const t = useT(releaseMessages);
  const {
    workflow,
    dirty,
    isBusy,
    readOnly,
    reviewInFlight,
    blockedReason,
    stepDone,
    requestAction,
    openTask,
  } = useWizard();
  const { review, canApprove } = workflow;
  return (
    <div className="pair">
      <ProductionMarkets />
      <div className="part">
        <h3>{t('release.reviewTitle')}</h3>
        <ReviewState />
        {!reviewInFlight && <p className="muted">{t('release.reviewHint')}</p>}
        {blockedReason && <p className="remark">{t(blockedReason)}</p>}
        {!readOnly && (
          <div className="acts">
            {!reviewInFlight && (
              <Button
                look={stepDone.check && !dirty ? 'plain' : 'primary'}
                disabled={isBusy}
                onClick={() => requestAction('review')}
              >
                {t('release.requestReview')}
              </Button>
            )}
            {review && canApprove && (
              <Button
                look={review.status === 'pending' && !dirty ? 'primary' : 'plain'}
                onClick={() => openTask(review.id)}
              >
                {t('release.completeReview')}
              </Button>
            )}
          </div>
        )}
        <ClosedTestProgress />
      </div>
    </div>
  );
}

/** The countries of the full release, and the account holder's word on them. */
export const CheckStep = () =>
  useWizard().awaitingProductionAccess ? <ProductionLockedStep /> : <ReviewStep />;
