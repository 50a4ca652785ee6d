import { useEffect } from 'react';
import type { PlayCreationTask } from '../../../../shared/records/publishing/release-workflow.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { ConsoleStatus, useConsoleStatus } from './play-local-status-line.tsx';

interface RunnerProps {
  projectId: string;
  /** Starts by itself. */
  auto: boolean;
  onState(task: PlayCreationTask): void;
}

/** Creates the app in the person's own account, in a browser on this computer. */
export function PlayCreationLocalRunner({ projectId, auto, onState }: RunnerProps) {
  const t = useT(releaseMessages);
  const [status, forget] = useConsoleStatus(projectId);
  const { run, busy, error } = useAction(async () =>
    onState(await velmora.createPlayAppLocal(projectId).finally(forget)),
  );
  useEffect(() => {
    if (auto) run();
  }, [auto, run]);
  if (busy) return <ConsoleStatus status={status} />;
  return (
    <div className="play-creation-local stack">
      <p className="muted">{t('creation.local.hint')}</p>
      <Failure error={error} />
      <div className="acts">
        <Button look="primary" onClick={() => run()}>
          {t(error ? 'creation.local.retry' : 'creation.local.run')}
        </Button>
      </div>
    </div>
  );
}
