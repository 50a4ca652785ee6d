import { useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { PushKeyState } from '../../../shared/records/publishing/push-key.ts';
import { Button } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { IosPushKeyPanel, type IosPushKeyPanelProps } from './ios-push-key-panel.tsx';

type PushKeyOptionProps = Omit<IosPushKeyPanelProps, 'inline'> & { push?: PushKeyState };

/** The optional step under the board's next one, until the app's server has its key. */
export function PushKeyOption({ push, ...panel }: PushKeyOptionProps) {
  const t = useT(publishMessages);
  const [open, setOpen] = useState(false);
  // Once the key has arrived, that is still told to whoever has it open.
  if (!push?.uses || (push.key?.backend && !open)) return null;
  const step = push.key ? 'pubb.nextBackend' : 'pubb.nextPush';
  // The second hint opens by saying that the key works.
  const hint = push.key?.check === 'ok' ? 'pubb.nextBackendHint' : 'pubb.nextPushHint';
  return (
    <div className="pubb-push-opt">
      <div className="spread">
        <div>
          <p>{t(step)}</p>
          <p className="remark">{t(hint)}</p>
        </div>
        <Button size="small" aria-expanded={open} onClick={() => setOpen(!open)}>
          {t(open ? 'pubb.stage.fold' : 'pubb.pushOptBtn')}
        </Button>
      </div>
      {open && <IosPushKeyPanel inline {...panel} />}
    </div>
  );
}
