import { useEffect, useState } from 'react';
import type { PlayConsoleStatus } from '../../../../shared/bridge/areas/release/play-store.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';

type Status = Exclude<PlayConsoleStatus['status'], 'idle'>;

/** What the Play Console's browser is doing for a project, for `@tasks` or for `@login`, and how to forget it. */
export function useConsoleStatus(source: string): [Status | undefined, forget: () => void] {
  const [status, setStatus] = useState<Status>();
  useEffect(
    () =>
      velmora.onPlayCreationLocalStatus((told) => {
        if (told.projectId === source) setStatus(told.status === 'idle' ? undefined : told.status);
      }),
    [source],
  );
  return [status, () => setStatus(undefined)];
}

/** Without a status the browser is still opening. */
export function ConsoleStatus({ status = 'opening' }: { status?: Status | 'opening' }) {
  const t = useT(releaseMessages);
  return (
    <div className="play-local-status" role="status">
      <Says
        sign={status === 'login' || status === 'choose' ? 'next' : 'working'}
        title={t(`creation.local.${status === 'running' ? 'working' : status}`)}
      >
        {status === 'login' && (
          <Button look="primary" onClick={() => velmora.playLoginDone()}>
            {t('creation.local.loginDone')}
          </Button>
        )}
      </Says>
    </div>
  );
}

export function PlayLocalStatusLine({ source }: { source: string }) {
  const [status] = useConsoleStatus(source);
  return status && <ConsoleStatus status={status === 'creating' ? 'running' : status} />;
}
