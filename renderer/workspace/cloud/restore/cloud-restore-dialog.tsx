import './cloud-restore-dialog.css';
import { useEffect, useState } from 'react';
import type { RestorableEntry } from '../../../../shared/bridge/areas/cloud.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { CreateLog } from '../../../new-project/progress/create-log.tsx';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Ledger } from '../../../ui/lists/ledger.tsx';
import { RestoreSkeleton } from '../../../ui/lists/skeleton.tsx';
import { useConfirm } from '../../../ui/modal/confirm.tsx';
import { Modal } from '../../../ui/modal/modal.tsx';
import { EmptyState, ErrorNotice } from '../../../ui/notices/notice.tsx';
import { StopButton } from '../../../ui/stopping/stop-button.tsx';
import { useStoppable } from '../../../ui/stopping/use-stoppable.ts';
import type { WantedEntry } from '../../state/dialogs.ts';
import { RestorableRow, removeQuestion } from './restorable-row.tsx';
import { RestoreProgress } from './restore-progress.tsx';
import { advanceRestore, type RestoreProgressState } from './restore-steps.ts';

const beginning: RestoreProgressState = { stage: 'download', log: [] };

interface CloudRestoreDialogProps {
  onClose: () => void;
  onRestored: (project: ProjectRecord) => Promise<void>;
  /** Is brought back at once. */
  autoRestore?: WantedEntry;
}

/** The products that the cloud holds and this computer doesn't. */
export function CloudRestoreDialog({ onClose, onRestored, autoRestore }: CloudRestoreDialogProps) {
  const t = useT(workspaceMessages);
  const list = useLoaded('restorable', () => velmora.restorableApps());
  const [question, ask] = useConfirm(t('confirm.cancel'));
  const [restoring, setRestoring] = useState(autoRestore);
  const [progress, setProgress] = useState(beginning);
  const [tokens, setTokens] = useState<Partial<Record<string, string>>>({});

  const { untilStopped, stop } = useStoppable();
  async function restore(entry: WantedEntry) {
    setRestoring(entry);
    setProgress({ ...beginning, log: [t('newProject.restoring')] });
    const stopListening = velmora.onSessionEvent(({ projectId, event }) => {
      if (projectId === 'new') setProgress((now) => advanceRestore(now, event));
    });
    try {
      const project = await untilStopped(() => velmora.restoreProject(entry.appId, tokens[entry.appId]));
      setProgress((now) => (project ? { ...now, stage: 'open' } : beginning));
      if (project) return await onRestored(project);
      setRestoring(undefined);
      list.reload();
    } catch (failure) {
      // Whether its repository wants a token is to be seen together with the refusal.
      await list.reload();
      setRestoring(undefined);
      throw failure;
    } finally {
      stopListening();
    }
  }

  const { run, busy, error } = useAction((work: () => Promise<void>) => work());
  const remove = async (entry: RestorableEntry) => {
    if (await ask(removeQuestion(entry)))
      run(async () => list.replace(await velmora.deleteRestorable(entry.appId)));
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the dialog opens
  useEffect(() => void (autoRestore && run(() => restore(autoRestore))), []);

  const retry = list.state === 'failed' && <LinkButton onClick={list.reload}>{t('usage.retry')}</LinkButton>;
  return (
    <Modal
      title={t('cloudProjects.title')}
      className="cloud-restore"
      onClose={restoring ? undefined : onClose}
      actions={restoring && <StopButton onStop={stop} disabled={progress.stage === 'open'} />}
    >
      <p className="muted">
        {restoring ? t('cloudProjects.restoringName', { name: restoring.name }) : t('newProject.restoreHint')}
      </p>
      {restoring ? (
        <RestoreProgress prog={progress} />
      ) : (
        <>
          {list.state === 'loading' && <RestoreSkeleton label={t('cloudProjects.loading')} />}
          {list.value?.length === 0 && !error && <EmptyState title={t('cloudProjects.empty')} />}
          <Ledger>
            {list.value?.map((entry) => (
              <RestorableRow
                key={entry.appId}
                entry={entry}
                disabled={busy}
                token={tokens[entry.appId] ?? ''}
                onToken={(token) => setTokens((typed) => ({ ...typed, [entry.appId]: token }))}
                onRestore={() => run(() => restore(entry))}
                onRemove={() => remove(entry)}
              />
            ))}
          </Ledger>
          <ErrorNotice error={error || (retry ? list.error : '')} action={retry} />
        </>
      )}
      <CreateLog log={progress.log} summary={t('cloudProjects.showLog')} open={Boolean(error)} />
      {question}
    </Modal>
  );
}
