import '../../ui/lists/lines.css';
import '../pieces/release.css';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { announceReleaseChange } from '../../release/caches/release-change.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { classes } from '../../ui/controls/classes.ts';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { ModalFrame } from '../../ui/modal/modal.tsx';
import { Failure } from '../../ui/notices/failure.tsx';
import { followStep } from './rules/follow-step.ts';
import { useWizardState } from './state/use-wizard-state.ts';
import type { WizardProps } from './state/wizard-state.ts';
import { stepViews } from './step-table.ts';
import { NowCard } from './wizard/now-card.tsx';
import { PlayAppCard } from './wizard/play-app-card.tsx';
import { StepBar } from './wizard/step-bar.tsx';
import { Timeline } from './wizard/timeline.tsx';
import { useWizard, type Wizard, WizardContext } from './wizard-context.ts';

function WizardFrame() {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const { step, lightbox, workflow, stepLocked } = wizard;
  useFollowStep(wizard);

  const top = useRef<HTMLSpanElement>(null);
  const opened = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step begins at its top
  useEffect(() => {
    if (opened.current) top.current?.scrollIntoView({ block: 'nearest' });
    opened.current = true;
  }, [step]);

  const { Body } = stepViews[step];
  // while production access is awaited, the locked check explains itself
  const open = !stepLocked[step] || (step === 'check' && wizard.awaitingProductionAccess);
  return (
    <section className={classes('release release-wizard', wizard.readOnly && 'readonly')}>
      <span ref={top} />
      {lightbox && (
        <ModalFrame
          className="release-lightbox"
          label={t('release.screenshotsLabel')}
          onClose={() => wizard.set({ lightbox: undefined })}
        >
          <img src={lightbox} alt="" />
        </ModalFrame>
      )}
      <StepBar />
      <NowCard />
      {workflow.playAppMissing ? <PlayAppCard /> : open && Body && <Body />}
      <Timeline />
    </section>
  );
}

/** Leads an app through Google Play, from its first listing to the full release. */
export function PlayReleaseWizard(props: WizardProps) {
  const t = useT(releaseMessages);
  const { wizard, loadError, loadWorkflow } = useWizardState(props);
  if (wizard)
    return (
      <WizardContext value={wizard}>
        <WizardFrame key={props.project.id} />
      </WizardContext>
    );
  return (
    <section className="release release-wizard">
      <div className="release-now">
        {loadError ? (
          <Failure error={props.readOnly ? t('release.refreshFailed') : loadError}>
            <LinkButton onClick={() => loadWorkflow(true)}>{t('release.refresh')}</LinkButton>
          </Failure>
        ) : (
          <SpinnerLine>{t('release.loading')}</SpinnerLine>
        )}
      </div>
    </section>
  );
}

const isWaiting = ({ setupInFlight, reviewInFlight }: Wizard) => setupInFlight || reviewInFlight;

/** Takes the person along as the release moves on, and tells them when the list of testers has failed. */
function useFollowStep(wizard: Wizard): void {
  const t = useT(releaseMessages);
  const last = useRef<Wizard>(undefined);
  useLayoutEffect(() => {
    const before = last.current;
    last.current = wizard;
    const step = followStep(before, wizard);
    if (step && step !== wizard.step) wizard.set({ step });
    // The board around the wizard asks the cloud only when it is told to.
    if (before && before.targetStep !== wizard.targetStep) announceReleaseChange(wizard.project.id);
    if (before && isWaiting(before) && !isWaiting(wizard)) wizard.set({ notice: '' });
    const [was, is] = [before?.workflow.testers?.status, wizard.workflow.testers?.status];
    if (was && is && was !== is && (was === 'failed' || is === 'failed'))
      wizard.set({ notice: is === 'failed' ? t('release.sync.failedNotice') : '' });
  });
}
