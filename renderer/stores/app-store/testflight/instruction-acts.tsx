import { type ReactNode, useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Says } from '../../../ui/signs/sign.tsx';

interface InstructionActsProps {
  projectId: string;
  mailLabel: string;
  disabled?: boolean;
  /** The instructions as a text, where they can be copied too. */
  text?: string;
  children?: ReactNode;
}

/** Gets the instructions to the testers, and says how the last try went. */
export function InstructionActs({ projectId, mailLabel, disabled, text, children }: InstructionActsProps) {
  const t = useT(publishMessages);
  const [note, setNote] = useState<{ sign: 'passed' | 'failed'; title: string }>();
  const mail = useAction(async () => {
    setNote(undefined);
    const n = await velmora.tfTestersNotify(projectId);
    setNote({ sign: 'passed', title: n > 0 ? t('tfi.mailed', { n }) : t('tfi.nobody') });
  });
  function copy(words: string) {
    mail.clearError();
    navigator.clipboard.writeText(words).then(
      () => setNote({ sign: 'passed', title: t('tfi.copied') }),
      () => setNote({ sign: 'failed', title: t('tfi.copyFail') }),
    );
  }
  return (
    <>
      <div className="acts tfi-share">
        <Button size="small" icon="mail" busy={mail.busy} disabled={disabled} onClick={() => mail.run()}>
          {mail.busy ? t('tfi.mailing') : mailLabel}
        </Button>
        {text && (
          <Button size="small" icon="clipboard" onClick={() => copy(text)}>
            {t('tfi.copy')}
          </Button>
        )}
        {children}
      </div>
      {note && (
        <div role="status">
          <Says {...note} />
        </div>
      )}
      <Failure error={mail.error} />
    </>
  );
}
