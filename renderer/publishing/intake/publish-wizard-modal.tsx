import './intake.css';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { stepsAt } from '../../../shared/release/steps.ts';
import { Button } from '../../ui/controls/button.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Modal } from '../../ui/modal/modal.tsx';
import { ErrorNotice } from '../../ui/notices/notice.tsx';
import { StopButton } from '../../ui/stopping/stop-button.tsx';
import { StepProgress } from '../board/steps/step-progress.tsx';
import { ImportFacts } from './result/import-facts.tsx';
import { TargetPicker } from './result/target-picker.tsx';
import { ImportSourceCard } from './source/import-source-card.tsx';
import { usePublishWizard, type WizardOptions } from './use-publish-wizard.ts';
import { WizardButton } from './wizard-button.tsx';

interface PublishWizardModalProps extends Pick<WizardOptions, 'onCreated' | 'origin'> {
  loggedIn: boolean;
  onClose(): void;
  /** Back to the question what is to be made. */
  onBack(): void;
  onMigrate(): void;
}

export function PublishWizardModal({
  loggedIn,
  onClose,
  onBack,
  onMigrate,
  ...options
}: PublishWizardModalProps) {
  const t = useT(publishMessages);
  const wizard = usePublishWizard(options);
  const { step, candidate, busy } = wizard;
  const leaving = (leave: () => void) => () => {
    wizard.discard();
    leave();
  };
  const actions = (
    <>
      <Button disabled={busy} onClick={step === 1 ? leaving(onBack) : wizard.prev}>
        {t(step === 1 ? 'pubw.backToPick' : 'pubw.prev')}
      </Button>
      <small>
        {step > 1 && (step === 3 || wizard.beforeNext) && wizard.beforeFinish && t(wizard.beforeFinish)}
      </small>
      <WizardButton wizard={wizard} finish={step === 3 ? t('pubw.startCheck') : undefined} />
    </>
  );
  return (
    <Modal
      title={t('pubw.title')}
      className="hanging import-wizard"
      onClose={busy ? undefined : leaving(onClose)}
      actions={actions}
    >
      <StepProgress
        steps={stepsAt(['1', '2', '3'] as const, step - 1)}
        label={({ key }) => t(`pubw.step${key}`)}
      />
      {step === 1 && <ImportSourceCard wizard={wizard} onMigrate={leaving(onMigrate)} />}
      {step === 2 && candidate && <TargetPicker wizard={wizard} candidate={candidate} />}
      {step === 3 && candidate && <ImportFacts wizard={wizard} candidate={candidate} loggedIn={loggedIn} />}
      {wizard.preparing && (
        <div className="spread">
          <SpinnerLine>{t(wizard.form.origin === 'repo' ? 'pubw.cloning' : 'pubw.reading')}</SpinnerLine>
          <StopButton onStop={wizard.stopPreparing} />
        </div>
      )}
      <ErrorNotice error={wizard.err} />
    </Modal>
  );
}
