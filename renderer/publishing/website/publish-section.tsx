import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import { velmora } from '../../common/bridge.ts';
import { LinkButton } from '../../common/controls/button.tsx';
import { TextField } from '../../common/controls/field.tsx';
import { ErrorText } from '../../common/errors/error-text.tsx';
import { useAction } from '../../common/hooks/use-action.ts';
import { Icon } from '../../common/icons/icon.tsx';
import { dateTimeLabel } from '../../common/labels/dates.ts';
import { useT } from '../../common/language/locale.ts';
import { State } from '../../common/lists/ledger.tsx';
import { Progress } from '../../common/lists/steps.tsx';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { GoLiveButton } from '../go-live/go-live-button.tsx';
import { OversizeHelp } from '../oversize/oversize-help.tsx';
import { OutsideLink } from '../pieces/links.tsx';
import { Failure, UnverifiedNotice } from '../pieces/notices.tsx';
import { uploadInfoText } from '../pieces/upload-size.ts';
import { LiveUrlBox } from './live-url-box.tsx';
import { hasEnded, type PublishProgress, phaseLabel, shareDone } from './publish-progress.ts';
import type { SlugSuggestion } from './use-slug-suggestion.ts';
import type { WebPublish } from './use-web-publish.ts';

interface PublishSectionProps {
  project: ProjectRecord;
  detail: CloudAppDetail | null;
  name: SlugSuggestion;
  publish: WebPublish;
  busy: boolean;
  unverified?: boolean;
  /** Leads to the domain section, where the panel has one. */
  onDomain?: () => void;
}

/** The one button, how far it has come, and the address that came of it. */
export function PublishSection({
  project,
  detail,
  name,
  publish,
  busy,
  unverified,
  onDomain,
}: PublishSectionProps) {
  const t = useT(releaseMessages);
  const { progress, refusal } = publish;
  const last = detail?.deployments[0];
  const hasFailed = progress?.phase === 'failed';
  const isPublished = detail?.app.status === 'published';
  const isUpToDate = isPublished && progress?.phase === 'ready' && !detail.local?.changed;
  return (
    <form
      className="pub-stack airy publish-section"
      onSubmit={(event) => {
        event.preventDefault();
        publish.start();
      }}
    >
      {unverified && <UnverifiedNotice />}
      {detail ? (
        <Whereabouts detail={detail} onDomain={onDomain} />
      ) : (
        <TextField
          label={t('publish.slugLabel')}
          help={t('publish.slugHint')}
          placeholder="my-app"
          spellCheck={false}
          value={name.slug}
          disabled={busy}
          onChange={(event) => name.edit(event.target.value)}
        />
      )}
      {progress && (
        <ProgressLine progress={progress} logUrl={last?.status === 'failed' ? last.log_url : undefined} />
      )}
      {!progress && !busy && last && (
        <p className="muted">
          {t('publish.last', { time: dateTimeLabel(last.created_at), status: phaseLabel(t, last.status) })}
        </p>
      )}
      <Failure error={refusal} />
      <OversizeHelp projectId={project.id} err={hasFailed ? progress.error || t('publish.failed') : ''} />
      <div className="pub-line go">
        <small className="faint">{t('publish.hint')}</small>
        <GoLiveButton project={project} type="submit" look={isUpToDate ? 'plain' : 'primary'} disabled={busy}>
          {t(hasFailed ? 'publish.retry' : isPublished ? 'publish.republish' : 'publish.start')}
        </GoLiveButton>
      </div>
    </form>
  );
}

function Whereabouts({ detail: { app }, onDomain }: { detail: CloudAppDetail; onDomain?: () => void }) {
  const t = useT(releaseMessages);
  const analytics = useAction(() => velmora.openConsole(`/dashboard/apps/${app.id}/analytics`));
  return (
    <div className="pub-stack">
      {app.published_url && <LiveUrlBox url={app.published_url} />}
      {app.custom_domain && app.custom_domain_ready && (
        <p className="muted">{t('publish.domainReady', { domain: app.custom_domain })}</p>
      )}
      {onDomain && app.status === 'published' && !app.custom_domain && (
        <p className="muted">
          {t('publish.domainHint')} <LinkButton onClick={onDomain}>{t('publish.domainGo')}</LinkButton>
        </p>
      )}
      <p className="analytics">
        <LinkButton onClick={analytics.run}>
          <Icon name="chart" />
          {t('panel.analytics')}
        </LinkButton>
        <small className="faint">{t('panel.analyticsHint')}</small>
      </p>
      <Failure error={analytics.error} />
    </div>
  );
}

function ProgressLine({ progress, logUrl }: { progress: PublishProgress; logUrl?: string }) {
  const t = useT(releaseMessages);
  const { phase, files, error } = progress;
  const label = phaseLabel(t, phase);
  const mark =
    phase === 'ready' ? 'live' : phase === 'failed' ? 'failed' : hasEnded(phase) ? undefined : 'working';
  return (
    <div className="pub-stack publish-progress" role="status">
      <div className="pub-line">
        <State is={mark}>{label}</State>
        {phase === 'uploading' && files !== undefined && (
          <small className="faint">{uploadInfoText(t, progress)}</small>
        )}
        {phase === 'failed' && logUrl && <OutsideLink href={logUrl}>{t('history.log')}</OutsideLink>}
      </div>
      {mark === 'working' && <Progress value={shareDone(progress)} label={label} />}
      {phase === 'failed' && error && (
        <div className="why">
          <ErrorText text={error} />
        </div>
      )}
    </div>
  );
}
