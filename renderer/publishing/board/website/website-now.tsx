import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { mendWebsiteOnBoard } from '../../../release/board/board-acts.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { shortAddress } from '../../../ui/labels/short-address.ts';
import { useT } from '../../../ui/language/locale.ts';
import { CopyButton, OutsideButton, OutsideLink } from '../../../ui/links/outside-links.tsx';
import { GoLiveButton } from '../../go-live/go-live-button.tsx';
import { type MomentWords, useLaunchWords, useMomentWords } from '../../website/launch/launch-words.ts';
import type { Moment } from '../../website/launch/moment.ts';
import { OnlineLinks } from '../../website/launch/online-links.tsx';
import type { Launch } from '../../website/launch/use-launch.ts';
import { errorOf } from '../../website/publish-progress.ts';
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

/** What a website needs now, told as its dialog tells it. */
export function WebsiteNow({ disabled, onGoLive, ...launch }: WebsiteNowProps) {
  const t = useT(releaseMessages);
  const board = useT(publishMessages);
  const goLive = useT(goLiveMessages);
  const words = useLaunchWords();
  const { project, cloudApp, moment, share } = launch;
  const { detail } = cloudApp;
  const url = detail?.app.published_url ?? '';
  const address = shortAddress(url);
  const said: Record<Moment, MomentWords> = {
    ...useMomentWords(launch),
    loading: { title: board('focus.loadingTitle'), text: board('focus.loadingText') },
    live: { title: board('focus.webLive', { url: address }), text: words.reach(url) },
    changed: {
      title: t('publish.liveChanged'),
      text: [words.changes(detail), address].filter(Boolean).join('\n'),
      act: t('publish.republish'),
    },
  };
  const { title, reason, text, act, log } = said[moment];
  const isOnline = moment === 'live' || moment === 'changed';
  return (
    <Now
      now={{ sign: signs[moment], title, text: [reason, text].filter(Boolean).join('\n') }}
      boat={moment === 'draft' ? { frames: 1, planks: 1, paint: 1 } : launch.boat}
      share={moment === 'working' || moment === 'failed' ? share : undefined}
      stopped={moment === 'failed'}
    >
      {moment !== 'working' && moment !== 'loading' && (
        <div className="focus-acts">
          {moment === 'unread' ? (
            <Button look="primary" onClick={cloudApp.reload}>
              {act}
            </Button>
          ) : (
            act && (
              <GoLiveButton project={project} look="primary" disabled={disabled} onClick={onGoLive}>
                {act}
              </GoLiveButton>
            )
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
          {log && (
            <>
              <Button
                disabled={disabled}
                onClick={() => mendWebsiteOnBoard(project.id, errorOf(launch.publish.progress))}
              >
                {board('pubb.fixTova')}
              </Button>
              <OutsideLink className="quiet" href={log}>
                {t('history.log')} ↗
              </OutsideLink>
            </>
          )}
        </div>
      )}
    </Now>
  );
}
