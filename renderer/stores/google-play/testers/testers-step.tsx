import './testers.css';
import { localeTags } from '../../../../shared/messages/languages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useLocale, useT } from '../../../ui/language/locale.ts';
import { Sign } from '../../../ui/signs/sign.tsx';
import { MarketSummary } from '../../listing/markets/market-picker.tsx';
import { regionNames } from '../../listing/markets/market-tables.ts';
import { isUnderWay } from '../rules/release-tasks.ts';
import { testerSyncBlocker } from '../rules/test-requirements.ts';
import { useWizard } from '../wizard-context.ts';
import { TesterSources } from './tester-sources.tsx';

export function TestersStep() {
  const t = useT(releaseMessages);
  const { workflow, dirty, editingTesters } = useWizard();
  const handedIn = workflow.testers && !dirty && !editingTesters;
  return (
    <>
      <div className="part release-testers-head">
        <h3>{t('release.testersTitle')}</h3>
        {workflow.draft.testTrack === 'internal' && <p className="muted">{t('release.moveFromInternal')}</p>}
        {handedIn && <HandedIn />}
      </div>
      {!handedIn && <Editing />}
    </>
  );
}

function HandedIn() {
  const t = useT(releaseMessages);
  const { workflow, draft, emails, saving, readOnly, reopenTesters } = useWizard();
  const countries = regionNames(draft.markets.test, localeTags[useLocale()]);
  return (
    <>
      <p>
        <Sign is="passed" /> {t('release.testersSubmitted', { n: emails.length })} · {countries}
      </p>
      <div className="acts">
        <ConfirmButton primary />
        {isUnderWay(workflow.testers) ? (
          <small>{t('release.testersEditAfterSync')}</small>
        ) : (
          !readOnly && (
            <LinkButton disabled={saving} onClick={reopenTesters}>
              {t('release.testersEdit')}
            </LinkButton>
          )
        )}
      </div>
    </>
  );
}

function Editing() {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const { testersApplied, testMarketsApplied } = wizard.workflow;
  const lacks = testerSyncBlocker(wizard);
  const why = wizard.blockedReason ?? lacks;
  return (
    <>
      <TesterSources />
      <div className="part">
        <MarketSummary
          title={t('markets.testTitle')}
          value={wizard.draft.markets.test}
          disabled={wizard.saving || wizard.readOnly}
          note={t(!wizard.dirty && testMarketsApplied ? 'markets.applied' : 'markets.testHint')}
          onChange={(test) =>
            wizard.editDraft((draft) => ({ ...draft, markets: { ...draft.markets, test } }))
          }
        />
      </div>
      <div className="foot release-step-foot">
        <div>
          {why && (
            <p className="muted" role="status">
              {t(why)}{' '}
              {!wizard.setupDone && !testersApplied && (
                <LinkButton onClick={() => wizard.selectStep('listing')}>{t('release.goSetup')}</LinkButton>
              )}
            </p>
          )}
          <p className="remark">{t('release.testersConsent')}</p>
        </div>
        <ConfirmButton />
        <Button
          look="primary"
          disabled={wizard.isBusy || wizard.readOnly || Boolean(lacks)}
          onClick={() => wizard.requestAction('testers')}
        >
          {t('release.syncTesters')}
        </Button>
      </div>
    </>
  );
}

/** For the holder of the account. */
function ConfirmButton({ primary }: { primary?: boolean }) {
  const t = useT(releaseMessages);
  const {
    workflow: { testers: task, canApprove },
    isBusy,
    openTask,
  } = useWizard();
  if (!canApprove || (task?.status !== 'pending' && task?.status !== 'failed')) return null;
  return (
    <Button
      look={primary && task.status === 'pending' ? 'primary' : 'plain'}
      disabled={isBusy}
      onClick={() => openTask(task.id)}
    >
      {t('markets.completeTestSetup')}
    </Button>
  );
}
