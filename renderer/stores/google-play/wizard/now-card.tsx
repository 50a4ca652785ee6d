import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useSecondTick } from '../../../ui/hooks/time/use-second-tick.ts';
import { useT } from '../../../ui/language/locale.ts';
import { PlayLocalStatusLine } from '../../accounts/google/play-local-status-line.tsx';
import { stepAhead, stepInstead } from '../rules/follow-step.ts';
import { nextHintKey } from '../rules/next-hint.ts';
import { stepNumber } from '../rules/steps.ts';
import { stepViews } from '../step-table.ts';
import { useWizard } from '../wizard-context.ts';
import { lockText } from './lock-text.ts';
import { TesterCount } from './tester-count.tsx';
import { UnsavedNotice } from './unsaved-notice.tsx';
import { WizardNotices } from './wizard-notices.tsx';

function UploadingFor({ since }: { since: string }) {
  const t = useT(releaseMessages);
  useSecondTick();
  const min = Math.max(1, Math.round((Date.now() - Date.parse(since)) / 60_000));
  return <SpinnerLine>{t('release.uploadingFor', { min })}</SpinnerLine>;
}

function ViewingDone() {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const { step, stepDone, workflow } = wizard;
  const ahead = stepDone[step] && !workflow.fullyReleased && stepAhead(wizard);
  if (!ahead) return null;
  return (
    <p className="muted">
      {t('release.viewingDone', { x: stepNumber(step), n: stepNumber(ahead) })}{' '}
      <LinkButton onClick={() => wizard.selectStep(ahead)}>
        {t('release.goStepN', { n: stepNumber(ahead) })}
      </LinkButton>
    </p>
  );
}

/** The next thing to do, how running work goes, and what the wizard has to tell. */
export function NowCard() {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const { step, submission, isUploading, selectStep } = wizard;
  const appExists = !wizard.workflow.playAppMissing;
  const locked = appExists && wizard.stepLocked[step];
  const hint = nextHintKey(wizard);
  const instead = stepInstead(wizard, step);
  const { testReady, requirements } = wizard.workflow;
  const counts = appExists && !locked && !isUploading && (step === 'testers' || step === 'test');
  const { Progress } = stepViews[step];
  return (
    <div className="release-now release-now-card">
      <PlayLocalStatusLine source="@tasks" />
      <div className="next">
        <p role="status">
          <b>{t(wizard.readOnly ? 'release.nowLabelOwner' : 'release.nowLabel')}</b>{' '}
          {locked && !isUploading ? lockText(wizard, step) : t(hint)}{' '}
          {!locked && hint === 'release.next.setupFirst' && (
            <LinkButton onClick={() => selectStep('listing')}>{t('release.goSetup')}</LinkButton>
          )}
        </p>
        {counts && (
          <TesterCount
            listed={wizard.emails.length}
            need={wizard.requiredTesters}
            optedIn={testReady ? (requirements?.optedInTesters ?? null) : undefined}
          />
        )}
        <UnsavedNotice />
      </div>
      {isUploading && submission && step !== 'test' && <UploadingFor since={submission.created_at} />}
      {appExists && <ViewingDone />}
      {appExists && Progress && <Progress />}
      <div className="stack" aria-live="polite">
        <WizardNotices />
      </div>
      {locked && !(step === 'check' && wizard.awaitingProductionAccess) && (
        <Button onClick={() => selectStep(instead)}>{t('release.goStep', { n: stepNumber(instead) })}</Button>
      )}
    </div>
  );
}
