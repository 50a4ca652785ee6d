import { Button } from '../../common/controls/button.tsx';
import { onFirstClick } from '../../common/controls/input/first-click.ts';
import { useT } from '../../common/language/locale.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';

/** Ends what is being made, for as long as that can be done. */
export function StopButton({ onStop, disabled }: { onStop: () => void; disabled?: boolean }) {
  const t = useT(workspaceMessages);
  return (
    <Button look="ghost" size="small" icon="square" disabled={disabled} onClick={onFirstClick(onStop)}>
      {t('common.stop')}
    </Button>
  );
}
