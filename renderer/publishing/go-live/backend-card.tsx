import { useEffect, useState } from 'react';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { PublishEvent } from '../../../shared/records/publishing/publishing.ts';
import { velmora } from '../../common/bridge.ts';
import { SpinnerLine } from '../../common/controls/tide.tsx';
import { useLoaded } from '../../common/hooks/use-loaded.ts';
import { Icon } from '../../common/icons/icon.tsx';
import { dateTimeLabel } from '../../common/labels/dates.ts';
import { useT } from '../../common/language/locale.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { OversizeHelp } from '../oversize/oversize-help.tsx';
import { type BackendStaleness, backendStaleness } from '../pieces/hooks/backend-staleness.ts';
import { useWorkInFlight } from '../pieces/hooks/use-work-in-flight.ts';
import { CopyLink } from '../pieces/links.tsx';
import { Failure } from '../pieces/notices.tsx';
import { backendPhaseKeys } from '../rules/status-keys.ts';
import { backendDeploys } from './backend-deploys.ts';
import { GoLiveButton } from './go-live-button.tsx';
import { backendState } from './go-live-state.ts';

interface BackendCardProps {
  project: ProjectRecord;
  disabled?: boolean;
  /** Another value makes it read the cloud again. */
  refreshKey?: unknown;
  /** Leaves out title and explanation. */
  compact?: boolean;
}

function useBackend(projectId: string, refreshKey: unknown) {
  const { state, value, error, reload } = useLoaded(
    projectId,
    () => velmora.cloudAppGet(projectId),
    refreshKey,
  );
  const [step, setStep] = useState<PublishEvent>();
  useWorkInFlight(projectId, (event) => {
    setStep(event.finished ? undefined : event);
    if (event.finished) reload();
  });
  const job = backendDeploys.useJob(projectId);
  useEffect(() => () => backendDeploys.forget(projectId), [projectId]);
  return { loading: state === 'loading', stale: backendStaleness(value), loadError: error, step, job };
}

/** Whether an app's server in the cloud is up to date, and the button that makes it so. */
export function BackendCard({ project, disabled, refreshKey, compact }: BackendCardProps) {
  const projectId = project.id;
  const t = useT(releaseMessages);
  const { loading, stale, loadError, step, job } = useBackend(projectId, refreshKey);
  const running = job?.state === 'running' || step !== undefined;
  const withBuild = running && job?.state !== 'running';
  const isStale = backendState(stale) !== 'live';
  const error = job?.state === 'failed' ? job.error : '';
  const deploy = () => backendDeploys.run(projectId, () => velmora.appBackendDeploy(projectId));
  const lastAt = stale.last ? t('bkd.lastAt', { at: dateTimeLabel(stale.last.created_at) }) : t('bkd.never');

  if (loading && !running) return <SpinnerLine>{`${t('bkd.title')} · ${t('bkd.loading')}`}</SpinnerLine>;
  return (
    <div className="pub-stack backend-card">
      {!compact && (
        <p>
          <b>{t('bkd.title')}</b> <span className="muted">{t('bkd.what')}</span>
        </p>
      )}
      {stale.last?.url && (
        <div className="pub-line">
          <p className="cut" title={stale.last.url}>
            <span className="muted">{t('bkd.url')}</span> {stale.last.url}
          </p>
          <CopyLink text={stale.last.url} label={t('bkd.copyUrl')} />
        </div>
      )}
      {withBuild ? <p>{t('bkd.withBuild')}</p> : <Lag stale={stale} />}
      {job?.state === 'done' && !isStale && (
        <p className="pub-passed" role="status">
          <Icon name="tick" />
          {t('bkd.done')}
        </p>
      )}
      <Failure error={error || loadError} />
      <OversizeHelp projectId={projectId} err={error} />
      {isStale && !running && <small className="faint">{t('bkd.hint')}</small>}
      <div className="pub-line" role="status">
        <p className="muted">{isStale || running || job ? lastAt : `${t('bkd.upToDate')} · ${lastAt}`}</p>
        {running ? (
          <SpinnerLine>
            {(!withBuild || step?.backend) && t(backendPhaseKeys[step?.phase ?? 'packing'])}
          </SpinnerLine>
        ) : (
          <GoLiveButton
            project={project}
            size="small"
            look={isStale ? 'primary' : 'plain'}
            disabled={disabled}
            onClick={deploy}
          >
            {t('bkd.btn')}
          </GoLiveButton>
        )}
      </div>
    </div>
  );
}

function Lag({ stale: { envAfter, codeAfter } }: { stale: BackendStaleness }) {
  const t = useT(releaseMessages);
  return (
    <>
      {envAfter > 0 && <p className="pub-waits">{t('bkd.staleEnv', { n: envAfter })}</p>}
      {codeAfter > 0 && <p className="pub-waits">{t('bkd.staleCode', { n: codeAfter })}</p>}
    </>
  );
}
