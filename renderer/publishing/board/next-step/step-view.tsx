import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { PublishTranslate } from '../../../release/progress/os-texts.ts';
import { CopyTestflightLink } from '../../../stores/app-store/testflight/copy-testflight-link.tsx';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import type { NextStep, StepAct, StepButton } from './next-step.ts';

const slowMinutes = 15;

interface StepViewProps {
  step: NextStep;
  disabled: boolean;
  onAct(act: StepAct): unknown;
  /** Leads to the checkup that the step speaks of, where that lies folded. */
  onCheckup?(): void;
}

/** These change nothing, so they work while the board is busy. */
const isFree = (act: StepAct) => act === 'reload' || act === 'steps' || act === 'console';

export function StepView({ step, disabled, onAct, onCheckup }: StepViewProps) {
  const t = useT(publishMessages);
  const action = useAction(async (act: StepAct) => onAct(act));
  const { mark = 'next', says = 'pubb.loadingBoard', hint, storeError, upload, link, button, second } = step;
  // The store's words follow in the note.
  const values = { error: '', ...step.values };
  const note = (hint || upload || storeError) && (
    <>
      {hint && t(hint, values)}
      {upload && uploadText(upload, t)}
      <ReleaseErrorText raw={storeError} />
    </>
  );
  const press = ({ label, act, quiet }: StepButton, look: 'primary' | 'plain') => {
    const common = { disabled: disabled && !isFree(act), onClick: () => action.run(act) };
    if (quiet) return <LinkButton {...common}>{t(label)}</LinkButton>;
    return (
      <Button look={look} busy={look === 'primary' && action.busy} {...common}>
        {t(label)}
      </Button>
    );
  };
  return (
    <>
      <Says sign={mark} title={t(says, values)} note={note}>
        {onCheckup && <LinkButton onClick={onCheckup}>{t('pubb.checkTitle')}</LinkButton>}
        {button ? press(button, 'primary') : link && <CopyTestflightLink url={link} />}
        {second && press(second, 'plain')}
      </Says>
      <Failure error={action.error} />
    </>
  );
}

function uploadText({ phase, minutes }: NonNullable<NextStep['upload']>, t: PublishTranslate): string {
  const age = minutes >= 1 ? t('pubb.subMins', { n: minutes }) : t('pubb.subJust');
  return [t(phase), age, minutes >= slowMinutes && t('pubb.subSlow')].filter(Boolean).join(' · ');
}
