import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { FixRequest } from '../../../shared/records/publishing/publish-board.ts';
import { Button } from '../../ui/controls/button.tsx';
import { RawText } from '../../ui/errors/raw-text.tsx';
import { useT } from '../../ui/language/locale.ts';
import { FixNote } from '../fixes/fix-note.tsx';
import {
  buildFailedTitle,
  firstErrorLine,
  missingModuleName,
  type PreflightFailure,
} from './build-failure.ts';

interface PreflightFailureBoxProps {
  failure: PreflightFailure;
  disabled: boolean;
  onFix: (request: FixRequest) => void;
}

export function PreflightFailureBox({ failure, disabled, onFix }: PreflightFailureBoxProps) {
  const t = useT(publishMessages);
  const name = missingModuleName(failure.detail);
  const text = name
    ? t('pubb.preflight.missing', { name })
    : (firstErrorLine(failure.detail) ?? failure.message);
  const request = {
    id: `build-${failure.target}`,
    title: buildFailedTitle(failure.target, t),
    detail: `${text}\n\n${failure.detail}`,
  };
  const fix = (
    <Button size="small" look="primary" disabled={disabled} onClick={() => onFix(request)}>
      {t('pubb.fixTova')}
    </Button>
  );
  return (
    <FixNote tone="failed" role="alert" actions={fix}>
      <b>{t('pubb.preflight.title')}</b>
      <p>{text}</p>
      <small>{t(failure.afterFix ? 'pubb.preflight.afterFix' : 'pubb.preflight.hint')}</small>
      {failure.detail && <RawText>{failure.detail}</RawText>}
    </FixNote>
  );
}
