import './create-progress.css';
import { Fold } from '../../common/controls/fold.tsx';
import { useT } from '../../common/language/locale.ts';
import { ErrorNotice } from '../../common/notices/notice.tsx';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';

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

/** Why nothing was made, and how far it came. */
export function CreateFailure({ error, log = [] }: { error: string; log?: readonly string[] }) {
  if (!error) return null;
  return (
    <div key={error} className="create-failure" ref={bringIntoSight}>
      <ErrorNotice error={error} />
      <CreateLog log={log} open />
    </div>
  );
}
