import { isOnThisComputer } from '../../../../shared/lasting-address.ts';
import { type CloudAppDetail, liveOf } from '../../../../shared/records/publishing/cloud-app.ts';
import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { dateTimeInText, minutesAndSeconds } from '../../../ui/labels/dates.ts';
import { shortAddress } from '../../../ui/labels/short-address.ts';
import { useT } from '../../../ui/language/locale.ts';
import { session } from '../../../workspace/state/session.ts';
import { errorOf, isRunning, type PublishProgress, phaseLabel } from '../publish-progress.ts';
import { isOnline } from './moment.ts';
import type { Launch } from './use-launch.ts';

const usuallySeconds = 180;

/** What the dialog of a website and its board both say of a moment. */
export interface MomentWords {
  title: string;
  /** Why it has failed, as far as that is known. */
  reason?: string;
  text: string;
  /** The way on from here. */
  act?: string;
  /** The address of its log, where a build has failed. */
  log?: string;
}

export type Told = Launch & { words: MomentWords };

/** What is told of a website that is online. */
export function useLaunchWords() {
  const t = useT(goLiveMessages);
  return {
    /** Who can open an address, where that isn't everybody. */
    reach: (url: string): string => (isOnThisComputer(url) ? t('golive.onlyHere') : ''),
    /** What visitors don't see yet. */
    changes(detail: CloudAppDetail | null | undefined): string {
      const { newCommits, changedFiles, changedVariables } = detail?.local ?? {};
      return [
        newCommits && t('golive.newCommits', { n: newCommits }),
        changedFiles && t('golive.changedFiles', { n: changedFiles }),
        changedVariables && t('golive.changedEnv', { n: changedVariables }),
      ]
        .filter(Boolean)
        .join(' · ');
    },
  };
}

/** What both tell alike. Of a website that is online, the dialog names the address and the board what is the matter. */
export function useMomentWords({ cloudApp: { detail, loadError }, publish: { progress } }: Launch) {
  const t = useT(releaseMessages);
  const goLive = useT(goLiveMessages);
  const elapsed = useT(workspaceMessages);

  /** How long it has taken, and how long it usually takes. */
  function clock(progress: PublishProgress | undefined): string {
    if (!isRunning(progress)) return '';
    const seconds = Math.max(0, Math.floor((Date.now() - progress.startedAt) / 1000));
    const key = progress.silent ? 'silent' : seconds < usuallySeconds ? 'usual' : 'late';
    return `${elapsed('live.elapsed', { time: minutesAndSeconds(seconds) })} · ${goLive(`golive.${key}`)}`;
  }
  /** What visitors see after a failure. */
  function kept(): string {
    const live = liveOf(detail?.deployments);
    if (!detail || !isOnline(detail) || !live) return goLive('golive.nothingYet');
    const address = shortAddress(detail.app.published_url ?? live.url ?? '');
    return goLive('golive.kept', { address, time: dateTimeInText(live.finished_at ?? live.created_at) });
  }

  const title = phaseLabel(t, progress?.phase ?? 'packing');
  const [reason] = errorOf(progress).split('\n');
  const log = progress?.phase === 'failed' ? progress.log : undefined;
  const isHere = isOnThisComputer(session.get().auth?.cloudUrl);
  return {
    unread: { title: goLive('golive.unread'), text: loadError, act: t('publish.retry') },
    draft: {
      title: t('publish.offline'),
      // A cloud on this computer shows the website to nobody else.
      text: t(isHere ? 'publish.hintHere' : 'publish.hint'),
      act: t('publish.start'),
    },
    elsewhere: { title: t('publish.elsewhere'), text: t('publish.elsewhereHint'), act: t('publish.start') },
    working: { title, text: clock(progress) },
    failed: { title, reason, text: kept(), act: t('publish.retry'), log },
    cancelled: { title, text: kept(), act: t('publish.start') },
  };
}
