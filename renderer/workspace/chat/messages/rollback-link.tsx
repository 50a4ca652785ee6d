import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { askRollback } from '../../conversation/rollback.ts';
import { useBusy } from '../../state/turns.ts';

export function RollbackLink({ message, hinted }: { message: { id: string }; hinted?: boolean }) {
  const t = useT(workspaceMessages);
  const busy = useBusy();
  return (
    <LinkButton
      look="quiet"
      data-hint={hinted ? 'rollback-btn' : undefined}
      disabled={busy}
      onClick={() => askRollback(message)}
    >
      {t('chat.rollbackHere')}
    </LinkButton>
  );
}
