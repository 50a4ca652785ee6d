import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { BackendStaleness } from '../../../shared/release/backend-staleness.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { OversizeHelp } from '../../release/oversize/oversize-help.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { Icon } from '../../ui/icons/icon.tsx';
import { dateTimeLabel } from '../../ui/labels/dates.ts';
import { useT } from '../../ui/language/locale.ts';
import { CopyLink } from '../../ui/links/outside-links.tsx';
import { Failure } from '../../ui/notices/failure.tsx';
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
  const never = server.isUnread ? '' : t('bkd.never');
  const lastAt = stale.lastAt ? t('bkd.lastAt', { at: dateTimeLabel(stale.lastAt) }) : never;

  if (loading) return <SpinnerLine>{`${t('bkd.title')} · ${t('bkd.loading')}`}</SpinnerLine>;
  return (
    <div className="stack backend-card">
      {!compact && (
        <p>
          <b>{t('bkd.title')}</b> <span className="muted">{t('bkd.what')}</span>
        </p>
      )}
      {stale.url && (
        <div className="spread">
          <p className="cut" title={stale.url}>
            <span className="muted">{t('bkd.url')}</span> {stale.url}
          </p>
          <CopyLink text={stale.url} label={t('bkd.copyUrl')} />
        </div>
      )}
      {withBuild ? <p>{t('bkd.withBuild')}</p> : <Lag stale={stale} />}
      {job?.state === 'done' && !isStale && (
        <p className="all-well" role="status">
          <Icon name="tick" />
          {t('bkd.done')}
        </p>
      )}
      <Failure error={server.deployError || server.loadError} />
      <OversizeHelp projectId={project.id} error={server.deployError} />
      {isStale && !running && <small className="faint">{t('bkd.hint')}</small>}
      <div className="spread" role="status">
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
      {envAfter > 0 && <p className="awaits">{t('bkd.staleEnv', { n: envAfter })}</p>}
      {codeAfter > 0 && <p className="awaits">{t('bkd.staleCode', { n: codeAfter })}</p>}
    </>
  );
}
