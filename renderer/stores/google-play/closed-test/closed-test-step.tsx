import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { useT } from '../../../ui/language/locale.ts';
import { useWizard } from '../wizard-context.ts';
import './closed-test.css';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { ReleaseMore } from '../pieces/release-more.tsx';
import { testRequirements } from '../rules/test-requirements.ts';
import { ClosedTestProgress } from './closed-test-progress.tsx';
import { TestKit } from './test-kit.tsx';

const requirementsId = 'closed-test-requirements';

/** `quiet`: a failure above offers the remedy. */
function StartTest({ quiet }: { quiet: boolean }) {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const { workflow, isBusy, dirty, isClosedTest, readOnly, blockedReason } = wizard;
  const missing = testRequirements(wizard).map((key) => t(key));
  const owner = wizard.projectOwner || t('release.projectOwner');
  return (
    <>
      <p className="muted">{t('release.testHint')}</p>
      {missing.length ? (
        <aside id={requirementsId} className="stack release-setup-needed">
          <h4>{t('release.testNeedsSetup')}</h4>
          <ol className="numbered muted">
            {missing.map((text) => (
              <li key={text}>{text}</li>
            ))}
          </ol>
          <div className="acts">
            <Button size="small" disabled={isBusy} onClick={() => wizard.selectStep('testers')}>
              {t('release.goTestSetup')}
            </Button>
          </div>
        </aside>
      ) : (
        !quiet && (
          <p role="status">
            {readOnly ? t('release.testOwnerPublishes', { owner }) : t('release.testCanPublish')}
          </p>
        )
      )}
      {blockedReason && <p className="remark">{t(blockedReason)}</p>}
      {!readOnly && (
        <div className="acts">
          <Button
            look={quiet ? 'plain' : 'primary'}
            disabled={
              isBusy || dirty || !(isClosedTest && workflow.testersApplied && workflow.testMarketsApplied)
            }
            aria-describedby={missing.length ? requirementsId : undefined}
            title={missing.join('\n') || undefined}
            onClick={() => wizard.submitTrack('closed')}
          >
            {t('release.publishTest')}
          </Button>
        </div>
      )}
      <ReleaseMore />
    </>
  );
}

/** Starts the closed test, then follows its days and helps to bring testers in. */
export function ClosedTestStep() {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const { workflow, isClosedTest, isBusy, dirty, closedTestPipe: pipe } = wizard;
  const isOut = workflow.testReady || wizard.testReleaseDone;
  const joinUrl = isClosedTest ? workflow.joinUrl : undefined;
  if (pipe?.runs && !isOut && !joinUrl) return null;
  const test = (
    <div className="part narrow">
      <h3>{t('release.testTitle')}</h3>
      {isOut ? <ClosedTestProgress /> : !pipe?.runs && <StartTest quiet={Boolean(pipe?.failed)} />}
      {workflow.testReady && !wizard.readOnly && (
        <p className="muted">
          {t('release.testMore')}{' '}
          <LinkButton disabled={isBusy || dirty} onClick={() => wizard.submitTrack('closed')}>
            {t('release.testUpdate')}
          </LinkButton>
        </p>
      )}
    </div>
  );
  return joinUrl ? (
    <div className="pair">
      {test}
      <TestKit joinUrl={joinUrl} />
    </div>
  ) : (
    test
  );
}
