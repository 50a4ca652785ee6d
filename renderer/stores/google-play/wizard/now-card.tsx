import '../../pieces/pieces.css';
import { cloudTexts } from '../../../../shared/text/cloud-texts.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useSecondTick } from '../../../ui/hooks/time/use-second-tick.ts';
import { useT } from '../../../ui/language/locale.ts';
import { PlayLocalStatusLine } from '../../accounts/google/play-local-status-line.tsx';
import { dotted } from '../../pieces/release-words.ts';
import { stepAhead, stepInstead } from '../rules/follow-step.ts';
import { nextHintKey } from '../rules/next-hint.ts';
import { stepNumber } from '../rules/steps.ts';
import { stepViews } from '../step-table.ts';
import { useWizard } from '../wizard-context.ts';
import { lockText } from './lock-text.ts';
import { WizardNotices } from './wizard-notices.tsx';

function UploadingFor({ since }: { since: string }) {
  const t = useT(releaseMessages);
  useSecondTick();
  const min = Math.max(1, Math.round((Date.now() - Date.parse(since)) / 60_000));
  return <SpinnerLine aria-live="off">{t('release.uploadingFor', { min })}</SpinnerLine>;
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
        {counts && <TesterCount />}
        <UnsavedNotice />
      </div>
      {isUploading && submission && step !== 'test' && <UploadingFor since={submission.created_at} />}
      {appExists && <ViewingDone />}
      {appExists && Progress && <Progress />}
      <WizardNotices />
      {locked && !(step === 'check' && wizard.awaitingProductionAccess) && (
        <Button onClick={() => selectStep(instead)}>{t('release.goStep', { n: stepNumber(instead) })}</Button>
      )}
    </div>
  );
}

/** How many testers are listed or, once a test runs, how many of them have joined it. */
function TesterCount() {
  const t = useT(releaseMessages);
  const { emails, requiredTesters: need, workflow } = useWizard();
  const listed = emails.length;
  const joined = workflow.testReady ? workflow.requirements?.optedInTesters : undefined;
  const unknown = workflow.testReady && joined == null;
  const short = need - (joined ?? listed);
  const ok = !unknown && short <= 0;
  return (
    <span className={classes('release-now-count', ok && 'ok')}>
      {joined == null
        ? dotted(
            t('release.testersCount', { n: listed, need }),
            unknown ? t('release.joinedUnknown') : short > 0 && t('release.testersShort', { n: short }),
          )
        : dotted(t('release.joinedCount', { n: joined, need }), t('release.progressListed', { n: listed }))}
      {ok && ' ✓'}
    </span>
  );
}

/** Saving is a note: unsaved, failed, or saved but not in Google Play. */
function UnsavedNotice() {
  const t = useT(releaseMessages);
  const { dirty, saveFailed, remote, readOnly, isBusy, workflow, flush, saveNow } = useWizard();
  const { stale, pending } = workflow.listingPush ?? {};
  if (cloudTexts.replay.test(saveFailed)) return null;
  if (dirty && saveFailed && !remote)
    return (
      <p className="remark release-unsaved" role="alert">
        <LinkButton look="danger" title={saveFailed} onClick={flush}>
          {t('release.autosaveFailed')}
        </LinkButton>
      </p>
    );
  if (dirty) return <p className="remark release-unsaved">{t('release.unsaved')}</p>;
  if (readOnly || !stale || pending || workflow.playAppMissing) return null;
  return (
    <p className="remark" role="status">
      {t('release.listingStale')}{' '}
      <LinkButton disabled={isBusy} onClick={saveNow}>
        {t('release.listingStalePush')}
      </LinkButton>
    </p>
  );
}
