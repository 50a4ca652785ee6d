import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { classes } from '../../../ui/controls/classes.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { type PlayStep, releaseStepOrder, stepNumber } from '../rules/steps.ts';
import { useWizard } from '../wizard-context.ts';
import { lockText } from './lock-text.ts';

const stepLabels = {
  listing: 'release.stepListing',
  testers: 'release.stepTesters',
  test: 'release.stepTest',
  check: 'release.stepCheck',
  publish: 'release.stepPublish',
} as const;

const stepIcons = { done: 'tick', fail: 'x', locked: 'lock' } as const;

function StepButton({ step }: { step: PlayStep }) {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const { workflow, stepDone, stepLocked } = wizard;
  const { playAppMissing, setup, testers, review } = workflow;
  const failed = {
    listing: setup?.status === 'failed',
    testers: testers?.status === 'failed',
    test: (wizard.closedTestPipe?.failIdx ?? -1) > 0,
    check: review?.status === 'failed',
    publish: wizard.submission?.track === 'production' && wizard.submission.status === 'failed',
  }[step];
  const locked = playAppMissing || stepLocked[step];
  const look = stepDone[step] ? 'done' : locked ? 'locked' : failed ? 'fail' : undefined;
  const shown = wizard.step === step && !playAppMissing;
  const why = playAppMissing ? t('release.next.createPlayApp') : lockText(wizard, step);
  return (
    <button
      type="button"
      className={classes(look, !playAppMissing && !look && step === wizard.nextOpenStep && 'at')}
      aria-current={shown ? 'step' : undefined}
      aria-label={t(stepLabels[step])}
      title={locked ? `${t(stepLabels[step])}\n${why}` : t(stepLabels[step])}
      onClick={() => wizard.selectStep(step)}
    >
      <span className="way-mark">
        {look ? <Icon name={stepIcons[look]} size={look === 'locked' ? 12 : 14} /> : stepNumber(step)}
      </span>
      <span>{t(stepLabels[step])}</span>
    </button>
  );
}

export function StepBar() {
  const t = useT(releaseMessages);
  const { workflow } = useWizard();
  return (
    <nav className="way release-steps" aria-label={t('release.title')}>
      {workflow.playAppMissing && (
        <span className="at" aria-current="step">
          <span className="way-mark">0</span>
          <span>{t('release.stepPlayApp')}</span>
        </span>
      )}
      {releaseStepOrder.map((step) => (
        <StepButton key={step} step={step} />
      ))}
    </nav>
  );
}
