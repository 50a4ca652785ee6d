import './website.css';
import { type CloudDeployment, liveOf } from '../../../shared/records/publishing/cloud-app.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { CloudSection } from '../../release/cloud-app/cloud-section.tsx';
import type { CloudAppState } from '../../release/cloud-app/use-cloud-app.ts';
import { ErrorText } from '../../ui/errors/error-text.tsx';
import { dateTimeLabel } from '../../ui/labels/dates.ts';
import { useT } from '../../ui/language/locale.ts';
import { OutsideLink } from '../../ui/links/outside-links.tsx';
import { Ledger, State } from '../../ui/lists/ledger.tsx';
import { phaseLabel } from './publish-progress.ts';

const marks = {
  queued: 'working',
  building: 'working',
  ready: 'live',
  failed: 'failed',
  canceled: undefined,
} as const;

export function DeploymentHistory({ cloudApp }: { cloudApp: CloudAppState }) {
  const t = useT(releaseMessages);
  const deployments = cloudApp.detail?.deployments ?? [];
  const value = t('history.count', { n: deployments.length });
  return (
    <CloudSection cloudApp={cloudApp} title={t('tab.history')} value={value}>
      {deployments.length === 0 && <p className="muted">{t('history.empty')}</p>}
      <Deployments deployments={deployments} />
    </CloudSection>
  );
}

/** The newest first. */
export function Deployments({ deployments }: { deployments: readonly CloudDeployment[] }) {
  const t = useT(releaseMessages);
  const live = liveOf(deployments);
  return (
    <Ledger className="history">
      {deployments.map(({ id, status, created_at, trigger, url, log_url, error }) => {
        const isPast = status === 'ready' && id !== live?.id;
        return (
          <li key={id}>
            <div className="spread">
              <State is={isPast ? undefined : marks[status]}>
                {isPast ? t('history.past') : phaseLabel(t, status)}
                <small className="faint">
                  {dateTimeLabel(created_at)}
                  {trigger === 'github' && ` · ${t('history.fromGit')}`}
                </small>
              </State>
              {url && <OutsideLink href={url}>{t('common.open')}</OutsideLink>}
              {log_url && <OutsideLink href={log_url}>{t('history.log')}</OutsideLink>}
            </div>
            {error && (
              <div className="why">
                <ErrorText text={error} />
              </div>
            )}
          </li>
        );
      })}
    </Ledger>
  );
}
