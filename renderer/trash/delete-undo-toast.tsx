import './trash.css';
import { useEffect } from 'react';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../ui/controls/button.tsx';
import { CloseButton } from '../ui/controls/close-button.tsx';
import { useAction } from '../ui/hooks/use-action.ts';
import { useT } from '../ui/language/locale.ts';
import { Toast } from '../ui/notices/notice.tsx';
import { onProjectRestored, restoreDeletedProject } from './restore-deleted-project.ts';

const restoreUndoMs = 10_000;

interface DeleteUndoToastProps {
  last: Pick<ProjectRecord, 'id' | 'name'>;
  /** The same function at every drawing, or the time would begin anew. */
  hide: () => void;
}

/** Offers for a moment to take a deletion back. */
export function DeleteUndoToast({ last: { id, name }, hide }: DeleteUndoToastProps) {
  const t = useT(workspaceMessages);
  const undo = useAction(() => restoreDeletedProject(id));
  useEffect(() => {
    const timer = setTimeout(hide, restoreUndoMs);
    const stopListening = onProjectRestored((project) => project.id === id && hide());
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [id, hide]);
  return (
    <div className="delete-undo">
      <Toast action={<CloseButton onClick={hide} />}>
        <span>{undo.error || t('deleted.toast', { name })}</span>
        <LinkButton disabled={undo.busy} onClick={undo.run}>
          {t('deleted.undo')}
        </LinkButton>
      </Toast>
    </div>
  );
}
