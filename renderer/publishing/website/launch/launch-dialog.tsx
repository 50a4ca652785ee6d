import { type ReactNode, useState } from 'react';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { velmora } from '../../../common/bridge.ts';
import { LinkButton } from '../../../common/controls/button.tsx';
import { TextField } from '../../../common/controls/field.tsx';
import { Fold } from '../../../common/controls/fold.tsx';
import { SpinnerLine, StageMark, Working } from '../../../common/controls/tide.tsx';
import { rawErrorFor } from '../../../common/errors/raw-errors.ts';
import { useAction } from '../../../common/hooks/use-action.ts';
import { Icon } from '../../../common/icons/icon.tsx';
import { dateTimeLabel } from '../../../common/labels/dates.ts';
import { shortAddress } from '../../../common/labels/short-address.ts';
import { useT } from '../../../common/language/locale.ts';
import { basicMessages } from '../../../messages/basic/basic-messages.ts';
import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { GoLiveButton } from '../../go-live/go-live-button.tsx';
import { LaunchFrame } from '../../go-live/launch-frame.tsx';
import { useGoLiveHold } from '../../go-live/use-go-live-hold.ts';
import { OversizeHelp } from '../../oversize/oversize-help.tsx';
import { CopyButton, OutsideButton, OutsideLink } from '../../pieces/links.tsx';
import { Failure, LoginNeeded, UnverifiedNotice } from '../../pieces/notices.tsx';
import { uploadInfoText } from '../../pieces/upload-size.ts';
import { LiveMark } from '../live-mark.tsx';
import { errorOf, isRunning, phaseLabel } from '../publish-progress.ts';
import { useLaunchWords } from './launch-words.ts';
import { isOnline } from './moment.ts';
import { type Launch, useLaunch } from './use-launch.ts';

interface LaunchDialogProps {
  project: ProjectRecord;
  loggedIn: boolean;
  /** Somebody has asked for it already, so it begins by itself once the address is settled. */
  auto?: boolean;
  /** That wish has been followed, or can't be: no later view may follow it. */
  onTaken(): void;
  /** The product has an app too: first it says what is meant. */
  other?: boolean;
  /** The agent's last turn ended in an error. */
  unverified?: boolean;
  onLogin(): void;
  onClose(): void;
}

/** A website goes live. Give it the project's id as its key. */
export function LaunchDialog({ loggedIn, onLogin, onClose, ...launch }: LaunchDialogProps) {
  const title = useT(goLiveMessages)('golive.titleWeb');
  const needed = useT(releaseMessages)('panel.needLoginPublish');
  if (loggedIn) return <SignedIn {...launch} title={title} onClose={onClose} />;
  return (
    <LaunchFrame title={title} boat={{}} onClose={onClose}>
      <LoginNeeded text={needed} onLogin={onLogin} />
    </LaunchFrame>
  );
}

function SignedIn({
  project,
  auto,
  onTaken,
  other,
  unverified,
  title,
  onClose,
}: Omit<LaunchDialogProps, 'loggedIn' | 'onLogin'> & { title: string }) {
  const t = useT(releaseMessages);
  const hold = useGoLiveHold(project);
  const launch = useLaunch(project, auto && !hold, onTaken);
  const { cloudApp, publish, moment, share, boat } = launch;
  const { detail } = cloudApp;
  const isWorking = moment === 'working';
  const [isChosen, setChosen] = useState(auto || !other);
  const [wasWorking, setWasWorking] = useState(false);
  if (isWorking && !wasWorking) setWasWorking(true);
  const isMeant = isChosen || wasWorking;

  const hasFailed = isMeant && moment === 'failed';
  const line = {
    percent: isWorking || hasFailed || (wasWorking && moment === 'live') ? 100 * share : 0,
    label: isWorking ? title : undefined,
    stopped: hasFailed,
    arrived: moment === 'live',
  };
  const content = () => {
    if (detail === undefined) {
      return (
        <section role="status">
          <SpinnerLine>{t('publish.loading')}</SpinnerLine>
        </section>
      );
    }
    if (isWorking) return <Underway {...launch} />;
    if (!isMeant) return <WebsiteRow {...launch} onGo={() => setChosen(true)} />;
    if (hasFailed) return <Stopped {...launch} />;
    return moment === 'before' ? <Before {...launch} /> : <Online {...launch} />;
  };
  return (
    <LaunchFrame
      title={title}
      status={detail && isMeant && <LiveMark detail={detail} />}
      boat={detail === undefined ? {} : boat}
      line={line}
      onClose={publish.publishing ? undefined : onClose}
    >
      {unverified && !isWorking && moment !== 'live' && <UnverifiedNotice />}
      <Failure error={cloudApp.loadError}>
        <LinkButton onClick={cloudApp.reload}>{t('publish.retry')}</LinkButton>
      </Failure>
      <p className="spoken" role="status">
        {publish.progress && wasWorking && phaseLabel(t, publish.progress.phase)}
      </p>
      {content()}
      <Failure error={publish.refusal} />
    </LaunchFrame>
  );
}

function Before({ project, cloudApp: { detail }, name, publish }: Launch) {
  const t = useT(releaseMessages);
  const hold = useGoLiveHold(project);
  const last = !publish.progress && detail?.deployments[0];
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        publish.start();
      }}
    >
      {!detail && (
        <TextField
          label={t('publish.slugLabel')}
          help={t('publish.slugHint')}
          placeholder="my-app"
          spellCheck={false}
          value={name.slug}
          onChange={(event) => name.edit(event.target.value)}
        />
      )}
      {last && (
        <p className="muted">
          {t('publish.last', { time: dateTimeLabel(last.created_at), status: phaseLabel(t, last.status) })}
        </p>
      )}
      <div className="pub-line">
        <small className="faint">{hold ?? t('publish.hint')}</small>
        <GoLiveButton project={project} type="submit" look="primary">
          {t('publish.start')}
        </GoLiveButton>
      </div>
    </form>
  );
}

function Underway({ publish: { progress } }: Launch) {
  const t = useT(releaseMessages);
  const words = useLaunchWords();
  return (
    <section>
      <h2>
        <Working />
        {phaseLabel(t, progress?.phase ?? 'packing')}
      </h2>
      <p>
        <time>{words.clock(progress)}</time>
      </p>
      {isRunning(progress) && progress.phase === 'uploading' && progress.files !== undefined && (
        <small className="faint">{uploadInfoText(t, progress)}</small>
      )}
    </section>
  );
}

/** The address is the headline. */
function Online({ project, cloudApp: { detail }, publish, moment }: Launch) {
  const t = useT(releaseMessages);
  const goLive = useT(goLiveMessages);
  const words = useLaunchWords();
  const hold = useGoLiveHold(project);
  const analytics = useAction(() => velmora.openConsole(`/dashboard/apps/${detail?.app.id}/analytics`));
  const { published_url: url = '', custom_domain, custom_domain_ready } = detail?.app ?? {};
  const isBehind = moment === 'behind';
  return (
    <>
      <section>
        <h2>
          <OutsideLink href={url}>{shortAddress(url)}</OutsideLink>
        </h2>
        {custom_domain && custom_domain_ready && <p>{t('publish.domainReady', { domain: custom_domain })}</p>}
        {isBehind && <p>{hold ?? words.changes(detail)}</p>}
        <div className="acts">
          {isBehind && (
            <GoLiveButton project={project} look="primary" onClick={publish.start}>
              {t('publish.republish')}
            </GoLiveButton>
          )}
          <OutsideButton href={url} primary={!isBehind}>
            {goLive('golive.openSite')}
          </OutsideButton>
          <CopyButton text={url} />
        </div>
        <Failure error={analytics.error} />
      </section>
      <footer>
        <LinkButton look="quiet" title={t('panel.analyticsHint')} onClick={analytics.run}>
          <Icon name="chart" />
          {t('panel.analytics')}
        </LinkButton>
        {!isBehind && (
          <LinkButton look="quiet" disabled={hold !== undefined} title={hold} onClick={publish.start}>
            {t('publish.republish')}
          </LinkButton>
        )}
      </footer>
    </>
  );
}

/** What happened, what stays online, and the one way on. */
function Stopped({ project, cloudApp: { detail }, publish: { progress, start } }: Launch) {
  const t = useT(releaseMessages);
  const tech = useT(basicMessages)('perr.tech');
  const words = useLaunchWords();
  const hold = useGoLiveHold(project);
  const hasFailed = progress?.phase === 'failed';
  const error = errorOf(progress);
  const [said, ...more] = error.split('\n');
  const raw = rawErrorFor(error) ?? more.join('\n');
  const [last] = detail?.deployments ?? [];
  const log = last?.status === 'failed' && last.log_url;
  return (
    <>
      <section>
        <h2>
          {hasFailed && <Icon name="x" />}
          {phaseLabel(t, progress?.phase ?? 'failed')}
        </h2>
        {said && <p>{said}</p>}
        <p>{hold ?? words.kept(detail)}</p>
        <div className="acts">
          <GoLiveButton project={project} look="primary" onClick={start}>
            {t(hasFailed ? 'publish.retry' : 'publish.start')}
          </GoLiveButton>
        </div>
      </section>
      <OversizeHelp projectId={project.id} err={hasFailed ? error || t('publish.failed') : ''} />
      {(raw || log) && (
        <footer>
          {raw && (
            <Fold summary={tech}>
              <pre className="quote">{raw}</pre>
            </Fold>
          )}
          {log && (
            <OutsideLink className="quiet" href={log}>
              {t('history.log')} ↗
            </OutsideLink>
          )}
        </footer>
      )}
    </>
  );
}

/** Of a product with two sides, this one: how it stands, and what it takes. */
function WebsiteRow({ project, cloudApp: { detail }, publish, onGo }: Launch & { onGo(): void }): ReactNode {
  const t = useT(goLiveMessages);
  const words = useLaunchWords();
  const state = !isOnline(detail) ? 'draft' : detail?.local?.changed ? 'changed' : 'live';
  const url = detail?.app.published_url;
  const go = () => {
    onGo();
    if (detail) publish.start();
  };
  return (
    <>
      <ul className="places">
        <li>
          <div>
            <b>{t('golive.web')}</b>
            <StageMark stage={state} label={t(`golive.${state}`)} />
          </div>
          {state === 'changed' && <small>{words.changes(detail)}</small>}
          <div className="acts">
            {state === 'live' && url && <OutsideButton href={url}>{t('golive.openSite')}</OutsideButton>}
            <GoLiveButton project={project} look={state === 'live' ? 'plain' : 'primary'} onClick={go}>
              {t(state === 'live' ? 'golive.goAgain' : 'golive.go')}
            </GoLiveButton>
          </div>
        </li>
      </ul>
      <footer>
        <p className="muted">{t('golive.subWeb')}</p>
      </footer>
    </>
  );
}
