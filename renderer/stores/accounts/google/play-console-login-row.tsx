import { useState } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { ConsoleStatus, useConsoleStatus } from './play-local-status-line.tsx';

/** Signs the Play Console's browser in, once for all later work. */
export function PlayConsoleLoginRow() {
  const t = useT(releaseMessages);
  const [id, setId] = useState('');
  const [status, forget] = useConsoleStatus('@login');
  const login = useAction(async () => setId((await velmora.playLogin().finally(forget)).developerId));
  return (
    <div className="play-login-row stack">
      <p className="muted">
        {id ? t('store.playLoginOk', { id }) : t('store.playLoginHint')}{' '}
        {!login.busy && (
          <LinkButton onClick={() => login.run()}>
            {t(id ? 'store.playLoginAgain' : 'store.playLogin')}
          </LinkButton>
        )}
      </p>
      {login.busy && <ConsoleStatus status={status} />}
      <Failure error={login.error} />
    </div>
  );
}
