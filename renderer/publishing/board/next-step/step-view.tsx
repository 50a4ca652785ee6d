import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { PublishTranslate } from '../../../release/progress/os-texts.ts';
import { CopyTestflightLink } from '../../../stores/app-store/testflight/copy-testflight-link.tsx';
import { Button, type ButtonProps, LinkButton } from '../../../ui/controls/button.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';
import type { NextStep, StepAct } from './next-step.ts';

const slowMinutes = 15;

interface StepViewProps {
  step: NextStep;
  disabled: boolean;
  onAct(act: StepAct): void;
  /** Leads to the checkup that the step speaks of, where that lies folded. */
  onCheckup?(): void;
}

export function StepView({ step, disabled, onAct, onCheckup }: StepViewProps) {
  const t = useT(publishMessages);
  const { mark = 'next', says = 'pubb.loadingBoard', hint, storeError, upload, link, button } = step;
  // The store's words follow in the note.
  const values = { error: '', ...step.values };
  const note = (hint || upload || storeError) && (
    <>
      {hint && t(hint, values)}
      {upload && uploadText(upload, t)}
      <ReleaseErrorText raw={storeError} />
    </>
  );
  const Press = button?.quiet ? LinkButton : PrimaryButton;
  return (
    <Says sign={mark} title={t(says, values)} note={note}>
      {onCheckup && <LinkButton onClick={onCheckup}>{t('pubb.checkTitle')}</LinkButton>}
      {button ? (
        <Press disabled={disabled && button.act !== 'reload'} onClick={() => onAct(button.act)}>
          {t(button.label)}
        </Press>
      ) : (
        link && <CopyTestflightLink url={link} />
      )}
    </Says>
  );
}

const PrimaryButton = (button: ButtonProps) => <Button look="primary" {...button} />;

function uploadText({ phase, minutes }: NonNullable<NextStep['upload']>, t: PublishTranslate): string {
  const age = minutes >= 1 ? t('pubb.subMins', { n: minutes }) : t('pubb.subJust');
  return [t(phase), age, minutes >= slowMinutes && t('pubb.subSlow')].filter(Boolean).join(' · ');
}
