import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { shortAddress } from '../../../ui/labels/short-address.ts';
import { useT } from '../../../ui/language/locale.ts';
import { CopyButton, OutsideButton, OutsideLink } from '../../../ui/links/outside-links.tsx';
import { GoLiveButton } from '../../go-live/go-live-button.tsx';
import { launchHint, useLaunchWords } from '../../website/launch/launch-words.ts';
import type { Moment } from '../../website/launch/moment.ts';
import { OnlineLinks } from '../../website/launch/online-links.tsx';
import type { Launch } from '../../website/launch/use-launch.ts';
import { errorOf, phaseLabel } from '../../website/publish-progress.ts';
import type { FocusCardSpec } from '../now/cards/focus-card-spec.ts';
import { Now } from '../now/focus-card.tsx';

interface WebsiteNowProps extends Launch {
  disabled: boolean;
  onGoLive(): void;
}

const signs = {
  loading: 'working',
  unread: 'failed',
  draft: 'next',
  elsewhere: 'out',
  working: 'working',
  live: 'out',
  changed: 'behind',
  failed: 'failed',
  cancelled: 'next',
} as const;

const goLiveLabels: Partial<Record<Moment, 'publish.start' | 'publish.republish' | 'publish.retry'>> = {
  draft: 'publish.start',
  elsewhere: 'publish.start',
  changed: 'publish.republish',
  failed: 'publish.retry',
  cancelled: 'publish.start',
};

/** What a website needs now, told as its dialog tells it. */
export function WebsiteNow({
  project,
  cloudApp: { detail, loadError, reload },
  publish,
  disabled,
  onGoLive,
  ...at
}: WebsiteNowProps) {
  const t = useT(releaseMessages);
  const board = useT(publishMessages);
  const goLive = useT(goLiveMessages);
  const words = useLaunchWords();
  const { moment, share } = at;
  const { progress } = publish;
  const url = detail?.app.published_url ?? '';
  const address = shortAddress(url);
  const phase = phaseLabel(t, progress?.phase ?? 'packing');
  const ended = {
    title: phase,
    text: [errorOf(progress).split('\n')[0], words.kept(detail)].filter(Boolean).join('\n'),
  };
  const said: Record<Moment, Pick<FocusCardSpec, 'title' | 'text'>> = {
    loading: { title: board('focus.loadingTitle'), text: board('focus.loadingText') },
    unread: { title: goLive('golive.unread'), text: loadError },
    draft: { title: t('publish.offline'), text: t(launchHint()) },
    elsewhere: { title: t('publish.elsewhere'), text: t('publish.elsewhereHint') },
    working: { title: phase, text: words.clock(progress) },
    live: { title: board('focus.webLive', { url: address }), text: words.reach(url) },
    changed: {
      title: t('publish.liveChanged'),
      text: [words.changes(detail), address].filter(Boolean).join('\n'),
    },
    failed: ended,
    cancelled: ended,
  };
  const [last] = detail?.deployments ?? [];
  const goLiveLabel = goLiveLabels[moment];
  const isOnline = moment === 'live' || moment === 'changed';
  return (
    <Now
      now={{ sign: signs[moment], ...said[moment] }}
      boat={moment === 'draft' ? { frames: 1, planks: 1, paint: 1 } : at.boat}
      share={moment === 'working' || moment === 'failed' ? share : undefined}
      stopped={moment === 'failed'}
    >
      {moment !== 'working' && moment !== 'loading' && (
        <div className="focus-acts">
          {goLiveLabel && (
            <GoLiveButton project={project} look="primary" disabled={disabled} onClick={onGoLive}>
              {t(goLiveLabel)}
            </GoLiveButton>
          )}
          {moment === 'unread' && (
            <Button look="primary" onClick={reload}>
              {t('publish.retry')}
            </Button>
          )}
          {isOnline && (
            <OutsideButton href={url} primary={moment === 'live'}>
              {goLive('golive.openSite')}
            </OutsideButton>
          )}
          {moment === 'live' && <CopyButton text={url} />}
          {detail && isOnline && (
            <OnlineLinks {...{ project, detail, disabled, onGoLive }} isBehind={moment === 'changed'} />
          )}
          {moment === 'failed' && last?.status === 'failed' && last.log_url && (
            <OutsideLink className="quiet" href={last.log_url}>
              {t('history.log')} ↗
            </OutsideLink>
          )}
        </div>
      )}
    </Now>
  );
}
