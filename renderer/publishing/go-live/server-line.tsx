import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { goLiveMessages } from '../../messages/go-live/go-live-messages.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { OversizeHelp } from '../../release/oversize/oversize-help.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { dateTimeInText } from '../../ui/labels/dates.ts';
import { sentences } from '../../ui/labels/sentences.ts';
import { useT } from '../../ui/language/locale.ts';
import { CopyLink } from '../../ui/links/outside-links.tsx';
import { Failure } from '../../ui/notices/failure.tsx';
import { Sign } from '../../ui/signs/sign.tsx';
import { GoLiveButton } from './go-live-button.tsx';
import { useBackend } from './use-backend.ts';

/** An app's server in one line: it comes along with each build, and can go live by itself. */
export function ServerLine({ project, unbuilt }: { project: ProjectRecord; unbuilt?: boolean }) {
  const t = useT(releaseMessages);
  const board = useT(publishMessages);
  const unread = useT(goLiveMessages)('golive.unread');
  const server = useBackend(project.id);
  const { loading, stale, isStale, running, phase, deployError, loadError, isUnread } = server;
  const { lastAt, url, envAfter, codeAfter } = stale;
  const says = () => {
    if (loading) return t('bkd.loading');
    if (isUnread) return unread;
    if (!lastAt) return board(unbuilt ? 'focus.beWithBuild' : 'focus.beNever');
    if (envAfter > 0) return board('focus.beEnv', { n: envAfter });
    if (codeAfter > 0) return board('focus.beCode', { n: codeAfter });
    return board('focus.beLive', { time: dateTimeInText(lastAt) });
  };
  return (
    <>
      <Failure error={deployError || (isUnread ? '' : loadError)} />
      <OversizeHelp projectId={project.id} error={deployError} />
      <footer>
        {running ? (
          <SpinnerLine>{phase ? t(phase) : t('bkd.withBuild')}</SpinnerLine>
        ) : (
          <p title={isUnread ? loadError : sentences(t('bkd.what'), t('bkd.hint'))}>
            <Sign is={isUnread ? 'failed' : !lastAt ? 'empty' : isStale ? 'behind' : 'out'} />
            {board('focus.backend')}{' '}
            <small className={lastAt && isStale ? 'wanted' : 'faint'}>{says()}</small>
          </p>
        )}
        {url && !running && <CopyLink look="quiet" text={url} label={t('bkd.copyUrl')} />}
        {!running && !loading && (
          <GoLiveButton
            project={project}
            size="small"
            look={lastAt && isStale ? 'plain' : 'ghost'}
            onClick={server.deploy}
          >
            {t('bkd.btn')}
          </GoLiveButton>
        )}
      </footer>
    </>
  );
}
