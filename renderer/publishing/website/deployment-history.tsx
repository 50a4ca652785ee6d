import './website.css';
import type { CloudDeployment } from '../../../shared/records/publishing/cloud-app.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { ErrorText } from '../../ui/errors/error-text.tsx';
import { dateTimeLabel } from '../../ui/labels/dates.ts';
import { useT } from '../../ui/language/locale.ts';
import { OutsideLink } from '../../ui/links/outside-links.tsx';
import { Ledger, State } from '../../ui/lists/ledger.tsx';
import { PanelSection } from '../../ui/panel/panel-section.tsx';
import { phaseLabel } from './publish-progress.ts';

const marks = {
  queued: 'working',
  building: 'working',
  ready: 'live',
  failed: 'failed',
  canceled: undefined,
} as const;

interface DeploymentsProps {
  deployments: readonly CloudDeployment[];
}

export function DeploymentHistory({ deployments }: DeploymentsProps) {
  const t = useT(releaseMessages);
  return (
    <PanelSection title={t('tab.history')} value={t('history.count', { n: deployments.length })}>
      {deployments.length === 0 && <p className="muted">{t('history.empty')}</p>}
      <Deployments deployments={deployments} />
    </PanelSection>
  );
}

/** The newest first. */
export function Deployments({ deployments }: DeploymentsProps) {
  const t = useT(releaseMessages);
  return (
    <Ledger className="history">
      {deployments.map(({ id, status, created_at, trigger, url, log_url, error }) => (
        <li key={id}>
          <div className="spread">
            <State is={marks[status]}>
              {phaseLabel(t, status)}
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
      ))}
    </Ledger>
  );
}
