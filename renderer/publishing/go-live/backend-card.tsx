import type { ProjectRecord } from '../../../shared/records/project.ts';
import { SpinnerLine } from '../../common/controls/tide.tsx';
import { Icon } from '../../common/icons/icon.tsx';
import { dateTimeLabel } from '../../common/labels/dates.ts';
import { useT } from '../../common/language/locale.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { OversizeHelp } from '../oversize/oversize-help.tsx';
import type { BackendStaleness } from '../pieces/hooks/backend-staleness.ts';
import { CopyLink } from '../pieces/links.tsx';
import { Failure } from '../pieces/notices.tsx';
import { GoLiveButton } from './go-live-button.tsx';
import { useBackend } from './use-backend.ts';

interface BackendCardProps {
  project: ProjectRecord;
  disabled?: boolean;
  /** Another value makes it read the cloud again. */
  refreshKey?: unknown;
  /** Leaves out title and explanation. */
  compact?: boolean;
}

/** Whether an app's server in the cloud is up to date, and the button that makes it so. */
export function BackendCard({ project, disabled, refreshKey, compact }: BackendCardProps) {
  const t = useT(releaseMessages);
  const { loading, stale, isStale, running, withBuild, phase, job, ...server } = useBackend(
    project.id,
    refreshKey,
  );
  const lastAt = stale.last ? t('bkd.lastAt', { at: dateTimeLabel(stale.last.created_at) }) : t('bkd.never');

  if (loading) return <SpinnerLine>{`${t('bkd.title')} · ${t('bkd.loading')}`}</SpinnerLine>;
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
      <Failure error={server.deployError || server.loadError} />
      <OversizeHelp projectId={project.id} err={server.deployError} />
      {isStale && !running && <small className="faint">{t('bkd.hint')}</small>}
      <div className="pub-line" role="status">
        <p className="muted">{isStale || running || job ? lastAt : `${t('bkd.upToDate')} · ${lastAt}`}</p>
        {running ? (
          <SpinnerLine>{phase && t(phase)}</SpinnerLine>
        ) : (
          <GoLiveButton
            project={project}
            size="small"
            look={isStale ? 'primary' : 'plain'}
            disabled={disabled}
            onClick={server.deploy}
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
