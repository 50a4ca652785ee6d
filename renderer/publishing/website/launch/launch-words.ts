import { isOnThisComputer } from '../../../../shared/lasting-address.ts';
import { type CloudAppDetail, liveOf } from '../../../../shared/records/publishing/cloud-app.ts';
import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { dateTimeInText, minutesAndSeconds } from '../../../ui/labels/dates.ts';
import { shortAddress } from '../../../ui/labels/short-address.ts';
import { useT } from '../../../ui/language/locale.ts';
import { session } from '../../../workspace/state/session.ts';
import { isRunning, type PublishProgress } from '../publish-progress.ts';
import { isOnline } from './moment.ts';

const usuallySeconds = 180;

/** What going live brings. A cloud on this computer shows the website to nobody else. */
export const launchHint = () =>
  isOnThisComputer(session.get().auth?.cloudUrl) ? 'publish.hintHere' : 'publish.hint';

/** What is told of a website that goes live, in the dialog and on the board. */
export function useLaunchWords() {
  const t = useT(goLiveMessages);
  const elapsed = useT(workspaceMessages);
  return {
    /** How long it has taken, and how long it usually takes. */
    clock(progress: PublishProgress | undefined): string {
      if (!isRunning(progress)) return '';
      const seconds = Math.max(0, Math.floor((Date.now() - progress.startedAt) / 1000));
      const key = progress.silent ? 'silent' : seconds < usuallySeconds ? 'usual' : 'late';
      return `${elapsed('live.elapsed', { time: minutesAndSeconds(seconds) })} · ${t(`golive.${key}`)}`;
    },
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
    /** What visitors see after a failure. */
    kept(detail: CloudAppDetail | null | undefined): string {
      const live = liveOf(detail?.deployments);
      if (!detail || !isOnline(detail) || !live) return t('golive.nothingYet');
      const address = shortAddress(detail.app.published_url ?? live.url ?? '');
      return t('golive.kept', { address, time: dateTimeInText(live.finished_at ?? live.created_at) });
    },
  };
}
