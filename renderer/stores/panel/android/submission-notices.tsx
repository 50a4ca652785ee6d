import { platformOfTrack } from '../../../../shared/products/store-platforms.ts';
import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import type { PublishEvent } from '../../../../shared/records/publishing/publishing.ts';
import type { PlayBlock } from '../../../../shared/records/publishing/submission.ts';
import { isBuildRunning } from '../../../../shared/release/builds.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { backendPhaseKeys, trackKeys } from '../../../release/progress/status-keys.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { releaseErrorKind, remedyFor } from '../../../ui/errors/release-errors.ts';
import { uploadInfoText } from '../../../ui/labels/upload-size.ts';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { PlayCreationCard } from '../../accounts/google/play-creation-card.tsx';
import type { AutoSubmitState } from '../state/panel-state.ts';
import type { StorePanel } from '../state/use-store-panel.ts';

type Of<More = unknown> = { panel: StorePanel } & More;

/** What stands between the person's click and Google Play. */
export function SubmissionNotices({ panel }: Of) {
  const { preparing, publishing, submission } = panel;
  const { android: blocked } = panel.blocked;
  const { android: auto } = panel.auto;
  // The wizard tells of a closed test's failure, and the version record of a draft's.
  const hasFailed =
    submission?.status === 'failed' &&
    submission.track !== 'closed' &&
    releaseErrorKind(submission.error ?? '') !== 'appDraft';
  return (
    <div className="store-block stack airy" aria-live="polite">
      {(preparing || publishing) && <Preparing event={publishing} />}
      {hasFailed && <FailedSubmission panel={panel} submission={submission} />}
      {blocked?.code === 'play_app_missing' && <BlockedCard panel={panel} block={blocked} />}
      {auto && <AutoSubmitSteps panel={panel} auto={auto} />}
    </div>
  );
}

export function Preparing({ event }: { event?: PublishEvent }) {
  const t = useT(releaseMessages);
  function text(): string {
    if (!event) return t('store.preparing');
    const info = event.phase === 'uploading' && event.files !== undefined && uploadInfoText(t, event);
    if (event.backend) return info ? t('build.backendUploading', { info }) : t(backendPhaseKeys[event.phase]);
    return (
      info || (event.envSynced ? t('build.packingEnvSynced', { n: event.envSynced }) : t('publish.packing'))
    );
  }
  return <Says sign="working" title={text()} note={t('store.backgroundHint')} />;
}

function FailedSubmission({ panel, submission }: Of<{ submission: CloudSubmission }>) {
  const t = useT(releaseMessages);
  const { error = '', track, build_id, submission_page_url } = submission;
  const isAtHand = panel.builds?.some(({ id }) => id === build_id);
  // The build that was chosen goes again, not a newer one that nobody has tested.
  const retry = () => panel.startSubmit(build_id, track);
  const remedy = remedyFor(error);
  return (
    <Says sign="failed" title={t('submit.failed')} note={error && <ReleaseErrorText raw={error} />}>
      {remedy && isAtHand && panel.isOwner && (
        <Button disabled={panel.running} onClick={() => (remedy === 'rebuild' ? panel.rebuild() : retry())}>
          {t(remedy === 'rebuild' ? 'build.rebuild' : 'submit.retry')}
        </Button>
      )}
      {submission_page_url && <OutsideLink href={submission_page_url}>{t('store.viewLog')}</OutsideLink>}
    </Says>
  );
}

function BlockedCard({ panel, block: { shared, notified } }: Of<{ block: PlayBlock }>) {
  const t = useT(releaseMessages);
  const told = notified ? 'store.blockedShared' : 'store.blockedSharedNoNotify';
  const note = t(shared ? told : 'store.blockedOwn', { owner: panel.hostedGoogle?.owner ?? '' });
  return (
    <div className="blocked-card stack airy">
      <Says sign={shared ? 'waiting' : 'due'} title={t('store.blockedTitle')} note={note} />
      <PlayCreationCard project={panel.project} />
      <div className="acts">
        {!shared && (
          <OutsideLink href={outsideAddresses.playConsole}>{t('store.openGoogleConsole')}</OutsideLink>
        )}
        <LinkButton look="quiet" onClick={() => panel.cancelAuto('android')}>
          {t('store.blockedDismiss')}
        </LinkButton>
      </div>
    </div>
  );
}

function WhyNotSubmitted({ error, forUser }: AutoSubmitState) {
  const t = useT(releaseMessages);
  if (error === 'auto_submit_timeout') return t('store.autoSubmitTimeout');
  return forUser ? error : <ReleaseErrorText raw={error} />;
}

export function AutoSubmitFailedCard({ panel, auto }: Of<{ auto: AutoSubmitState }>) {
  const t = useT(releaseMessages);
  const platform = platformOfTrack(auto.track);
  const title = t('store.autoSubmitFailed', { track: t(trackKeys[auto.track]) });
  return (
    <Says sign="failed" title={title} note={<WhyNotSubmitted {...auto} />}>
      <Button look="primary" disabled={panel.running} onClick={() => panel.retryAuto(platform)}>
        {t('submit.retry')}
      </Button>
      <LinkButton look="quiet" onClick={() => panel.cancelAuto(platform)}>
        {t('store.blockedDismiss')}
      </LinkButton>
    </Says>
  );
}

function AutoSubmitSteps({ panel, auto }: Of<{ auto: AutoSubmitState }>) {
  const t = useT(releaseMessages);
  // The newest build may be the iPhone app's.
  const building = isBuildRunning(panel.builds?.find(({ id }) => id === auto.buildId));
  const track = t(trackKeys[auto.track]);
  if (auto.error) return <AutoSubmitFailedCard panel={panel} auto={auto} />;
  return (
    <div className="autosteps stack">
      <Says
        sign={building ? 'working' : 'passed'}
        title={t('store.stepBuild')}
        note={t(building ? 'store.stepRunning' : 'ios.stepDone')}
      />
      <Says
        sign={building ? 'empty' : 'working'}
        title={t('store.stepSubmit', { track })}
        note={t(building ? 'store.stepWaiting' : 'store.stepRunningShort')}
      >
        {building && (
          <Button size="small" title={t('store.cancelAutoHint')} onClick={() => panel.cancelAuto('android')}>
            {t('store.cancelAuto')}
          </Button>
        )}
      </Says>
    </div>
  );
}
