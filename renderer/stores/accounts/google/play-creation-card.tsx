import '../../../ui/lists/lines.css';
import '../accounts.css';
import { useEffect, useState } from 'react';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import type { PlayCreationTask } from '../../../../shared/records/publishing/release-workflow.ts';
import { storeLanguageOptions } from '../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { usePolling } from '../../../ui/hooks/time/use-polling.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { CreationConsent } from './creation-consent.tsx';
import { ConsoleStatus, useConsoleStatus } from './play-local-status-line.tsx';

interface PlayCreationCardProps {
  project: ProjectRecord;
  /** Once for each task. */
  onDone?(): void;
  onStatus?(status: PlayCreationTask['status'] | undefined): void;
}

/** Follows the registration of an app in Google Play, and asks for what it needs. */
export function PlayCreationCard({ project, onDone, onStatus }: PlayCreationCardProps) {
  const t = useT(releaseMessages);
  const {
    state,
    value: task,
    error,
    reload,
    replace,
  } = useLoaded(project.id, () => velmora.playCreation(project.id));
  usePolling(reload, 8000);
  const told = useLatest({ onDone, onStatus });
  const status = task?.status;
  const doneId = status === 'done' ? task?.taskId : undefined;
  useEffect(() => {
    if (state === 'loaded') told.current.onStatus?.(status);
  }, [state, status, told]);
  useEffect(() => {
    if (doneId) told.current.onDone?.();
  }, [doneId, told]);
  return (
    <section className="play-creation-card stack">
      <h3>{t('creation.title')}</h3>
      {state === 'loading' && <SpinnerLine>{t('creation.loading')}</SpinnerLine>}
      {task && (
        <Task
          key={`${task.taskId}:${task.appName}:${task.package}`}
          project={project}
          task={task}
          onChange={replace}
        />
      )}
      <Failure error={error} />
    </section>
  );
}

interface TaskProps {
  project: ProjectRecord;
  task: PlayCreationTask;
  onChange(task: PlayCreationTask): void;
}

function Task({ project, task, onChange }: TaskProps) {
  const t = useT(releaseMessages);
  const [confirmedHere, setConfirmedHere] = useState(false);
  const { status, local, canConfirm, track } = task;
  const awaitsConsent = status === 'pending' || status === 'failed';
  const asks = awaitsConsent && canConfirm;
  const runsHere = local && canConfirm && status === 'confirmed';
  const testTrack = track === 'closed' ? 'submit.trackClosed' : 'store.submitInternal';
  return (
    <>
      {!runsHere && <PlayCreationWait key={status} state={task} />}
      <Failure error={task.error ? friendlyError(task.error) : ''} />
      <dl>
        <dt>{t('creation.name')}</dt>
        <dd>{task.appName}</dd>
        <dt>{t('store.blockedPackage')}</dt>
        <dd>
          <code>{task.package}</code>
        </dd>
        <dt>{t('creation.type')}</dt>
        <dd>{t('creation.freeApp')}</dd>
        <dt>{t('creation.nextTrack')}</dt>
        <dd>{t(track === 'production' ? 'store.submitProduction' : testTrack)}</dd>
        {!asks && (
          <>
            <dt>{t('creation.language')}</dt>
            <dd>{storeLanguageOptions.find(({ value }) => value === task.defaultLocale)?.label}</dd>
          </>
        )}
      </dl>
      {asks && (
        <CreationConsent
          project={project}
          task={task}
          onConfirmed={(confirmed) => {
            setConfirmedHere(true);
            onChange(confirmed);
          }}
        />
      )}
      {awaitsConsent && !canConfirm && (
        <p className="muted">{t(task.notificationSent ? 'creation.waitHolder' : 'creation.noNotice')}</p>
      )}
      {runsHere && <PlayCreationLocalRunner projectId={project.id} auto={confirmedHere} onState={onChange} />}
    </>
  );
}

const signs = { pending: 'waiting', failed: 'failed', canceled: 'empty', done: 'passed' } as const;

/** Counts the wait from when it is first drawn: key it by the status. */
function PlayCreationWait({ state: { status, local, canConfirm } }: { state: PlayCreationTask }) {
  const t = useT(releaseMessages);
  const [since] = useState(Date.now);
  if (status === 'running') return <Says sign="working" title={t('creation.wait.running')} />;
  if (status !== 'confirmed') {
    const sign = status === 'pending' && canConfirm ? 'next' : signs[status];
    return <Says sign={sign} title={t.word(`creation.status.${status}`)} />;
  }
  const n = Math.floor((Date.now() - since) / 60_000);
  return (
    <Says
      sign="waiting"
      title={t(canConfirm ? 'creation.wait.queued' : 'creation.wait.queuedShared')}
      note={!local && n >= 5 && t('creation.wait.slow', { n })}
    />
  );
}

interface RunnerProps {
  projectId: string;
  /** Starts by itself. */
  auto: boolean;
  onState(task: PlayCreationTask): void;
}

/** Creates the app in the person's own account, in a browser on this computer. */
function PlayCreationLocalRunner({ projectId, auto, onState }: RunnerProps) {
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
