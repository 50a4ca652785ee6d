import type { ReleaseWorkflow } from '../../../../shared/records/publishing/release-workflow.ts';
import {
  closedTestFigures,
  closedTestState,
  prodAccessSender,
} from '../../../../shared/release/closed-test.ts';
import { prodAccessMessages } from '../../../messages/prod-access/prod-access-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Progress } from '../../../ui/lists/steps.tsx';
import { isUnderWay } from '../rules/release-tasks.ts';
import type { Wizard } from '../wizard-context.ts';
import { useWizard } from '../wizard-context.ts';

function progressDoneKey({ canApplySelf, readOnly, ownerName }: Wizard) {
  if (canApplySelf) return 'release.progressDoneOwn';
  if (readOnly) return 'release.progressDone';
  return ownerName ? 'release.progressDoneSharedNamed' : 'release.progressDoneShared';
}

/** Waits for the check step to be drawn. */
const scrollToProductionAccess = () =>
  setTimeout(
    () => document.querySelector('.prod-access')?.scrollIntoView({ behavior: 'smooth', block: 'start' }),
    80,
  );

function ProductionApplyNotice() {
  const t = useT(releaseMessages);
  const access = useT(prodAccessMessages);
  const wizard = useWizard();
  const sent =
    prodAccessSender(wizard.prodAccessTaskStatus) ?? prodAccessSender(wizard.workflow.prodAccess?.status);
  const sentKey = sent === 'tova' ? 'release.progressApplyRunning' : 'release.progressApplySent';
  const goToCheckStep = () => {
    wizard.selectStep('check');
    scrollToProductionAccess();
  };
  return (
    <>
      <p>{t(sent ? sentKey : progressDoneKey(wizard), { name: wizard.ownerName })}</p>
      {!wizard.readOnly && (
        <div className="acts">
          <Button look={sent ? 'plain' : 'primary'} onClick={goToCheckStep}>
            {sent ? t('release.progressViewApply') : access('pa.goForm')}
          </Button>
        </div>
      )}
    </>
  );
}

const testDays = (workflow: ReleaseWorkflow) =>
  workflow.closedTest?.requiredDays ?? closedTestFigures(workflow).needDays;

function Targets({ questionBelow }: { questionBelow: boolean }) {
  const t = useT(releaseMessages);
  const { workflow, emails, requiredTesters: need, awaitingProductionAccess } = useWizard();
  const { daysElapsed: days = 0, storeDevices } = workflow.closedTest ?? {};
  const total = testDays(workflow);
  const optedIn = workflow.requirements?.optedInTesters ?? undefined;
  const people = optedIn ?? storeDevices ?? undefined;
  const state =
    awaitingProductionAccess && closedTestState({ days, needDays: total, people, needPeople: need });
  const daysText = t(days >= total ? 'release.progressDaysOver' : 'release.progressDays', { n: days, total });
  return (
    <>
      <Progress value={total ? days / total : 1} label={daysText} />
      <ul className="release-targets">
        <li>
          <b>{daysText}</b>
        </li>
        {optedIn !== undefined && (
          <li>
            <b>{t('release.joinedCount', { n: optedIn, need })}</b>
          </li>
        )}
        <li>{t('release.progressListed', { n: emails.length })}</li>
        <li>
          {typeof storeDevices === 'number'
            ? t('release.progressDevices', { n: storeDevices, total: need })
            : t('release.progressDevicesUnknown')}
        </li>
      </ul>
      {state === 'met' && !questionBelow && <ProductionApplyNotice />}
      {state === 'people' && (
        <p>{t('release.progressNeedTesters', { n: people, need, short: need - (people ?? 0) })}</p>
      )}
      {state === 'unknown' && <p>{t('release.progressTestersUnknown', { need })}</p>}
    </>
  );
}

/** Days and testers so far. `questionBelow`: the application follows right away, so nothing points to it. */
export function ClosedTestProgress({ questionBelow = false }: { questionBelow?: boolean }) {
  const t = useT(releaseMessages);
  const {
    workflow,
    requiredTesters: need,
    testerShortage: short,
    readOnly,
    awaitingProductionAccess,
    reopenTesters,
    step,
  } = useWizard();
  const progress = workflow.closedTest;
  if (!progress) return null;
  const syncing = isUnderWay(workflow.testers);
  return (
    <aside className="stack release-progress" aria-label={t('release.progressTitle')}>
      <h4>{t('release.progressTitle')}</h4>
      {progress.startedAt ? (
        <Targets questionBelow={questionBelow} />
      ) : (
        <p className="muted">{t('release.progressNotStarted')}</p>
      )}
      {awaitingProductionAccess && !questionBelow && (
        <p className="remark">{t('release.closedTest.path', { need, days: testDays(workflow) })}</p>
      )}
      {syncing && <SpinnerLine>{t('release.closedTest.syncing')}</SpinnerLine>}
      {!syncing && !readOnly && (
        <div className="acts">
          <Button look={short && step === 'test' ? 'primary' : 'plain'} onClick={reopenTesters}>
            {t(short ? 'release.closedTest.addShort' : 'release.closedTest.add', { n: short })}
          </Button>
        </div>
      )}
    </aside>
  );
}
