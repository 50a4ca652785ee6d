import { useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { FixRequest } from '../../../shared/records/publishing/publish-board.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Fold } from '../../ui/controls/fold.tsx';
import { useT } from '../../ui/language/locale.ts';
import { FixNote } from '../fixes/fix-note.tsx';
import { firstErrorLine, missingModuleName, type PreflightFailure } from './build-failure.ts';

interface PreflightFailureBoxProps {
  fail: PreflightFailure;
  disabled: boolean;
  onFix: (request: FixRequest) => void;
}

export function PreflightFailureBox({ fail, disabled, onFix }: PreflightFailureBoxProps) {
  const t = useT(publishMessages);
  const [showsRaw, setShowsRaw] = useState(false);
  const name = missingModuleName(fail.detail);
  const text = name ? t('pubb.preflight.missing', { name }) : (firstErrorLine(fail.detail) ?? fail.message);
  const request = {
    id: `build-${fail.target}`,
    title: t('pubb.buildFailedTitle', { target: t(`pubb.row.${fail.target}`) }),
    detail: `${text}\n\n${fail.detail}`,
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
      <small>{t(fail.afterFix ? 'pubb.preflight.afterFix' : 'pubb.preflight.hint')}</small>
      {fail.detail && (
        <Fold
          summary={t(showsRaw ? 'pubb.hideRaw' : 'pubb.showRaw')}
          onToggle={(event) => setShowsRaw(event.currentTarget.open)}
        >
          <pre>{fail.detail}</pre>
        </Fold>
      )}
    </FixNote>
  );
}
