import { useState } from 'react';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Button } from '../controls/button.tsx';
import { onFirstClick } from '../controls/input/first-click.ts';
import { useT } from '../language/locale.ts';

/** Ends what is being made, for as long as that can be done. The programs at work take a moment to leave. */
export function StopButton({ onStop, disabled }: { onStop: () => void; disabled?: boolean }) {
  const t = useT(workspaceMessages);
  const [isStopping, setStopping] = useState(false);
  const stop = () => {
    setStopping(true);
    onStop();
  };
  return (
    <Button
      look="ghost"
      size="small"
      icon="square"
      className="stop"
      busy={isStopping && !disabled}
      disabled={disabled}
      onClick={onFirstClick(stop)}
    >
      {t('common.stop')}
    </Button>
  );
}
