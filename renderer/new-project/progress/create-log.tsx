import './create-progress.css';
import { useState } from 'react';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Slip } from '../../ui/boat/slip.tsx';
import { Fold } from '../../ui/controls/fold.tsx';
import { rawErrorFor } from '../../ui/errors/raw-errors.ts';
import { useT } from '../../ui/language/locale.ts';
import { ErrorNotice, Notice } from '../../ui/notices/notice.tsx';
import { type Progress, percentAt } from './create-stages.ts';

interface CreateLogProps {
  log: readonly string[];
  open?: boolean;
  summary?: string;
}

export function CreateLog({ log, open, summary }: CreateLogProps) {
  const t = useT(workspaceMessages);
  if (log.length === 0) return null;
  return (
    <Fold className="create-log" summary={summary ?? t('create.details')} open={open}>
      <div>
        <pre>{log.join('\n')}</pre>
      </div>
    </Fold>
  );
}

const bringIntoSight = (failure: HTMLElement | null): void => {
  failure?.scrollIntoView({ block: 'nearest' });
};

interface CreateFailureProps {
  error: string;
  progress: Progress;
}

/** Why nothing was made, and how far it came; the log ends with the technical text. */
export function CreateFailure({ error, progress }: CreateFailureProps) {
  if (!error) return null;
  return (
    <div key={error} className="create-failure" ref={bringIntoSight}>
      {progress.log.length > 0 ? (
        <>
          <StoppedAt progress={progress} />
          <Notice tone="danger" live>
            {error}
          </Notice>
          <CreateLog log={[...progress.log, rawErrorFor(error) ?? []].flat()} open />
        </>
      ) : (
        <ErrorNotice error={error} />
      )}
    </div>
  );
}

/** Line and boat wait as they are. */
function StoppedAt({ progress }: { progress: Progress }) {
  const [percent] = useState(() => percentAt(Date.now(), progress));
  return <Slip percent={percent} stopped />;
}
