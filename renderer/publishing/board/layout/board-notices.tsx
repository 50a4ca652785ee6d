import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../../common/controls/button.tsx';
import { useT } from '../../../common/language/locale.ts';
import { CommitLine } from '../../pieces/commit-line.tsx';
import { Failure } from '../../pieces/notices.tsx';
import { Sign } from '../../pieces/sign.tsx';
import { isFocusLayout } from '../../rules/builds/board-layout.ts';
import { buildFixTarget } from '../../rules/builds/fix-result.ts';
import type { BoardContext } from '../board-context.ts';
import { BoardBusyBanner } from '../rows/board-busy-banner.tsx';

/** What runs, and what the last action has left to say. */
export function BoardNotices({ c }: { c: BoardContext }) {
  const t = useT(publishMessages);
  const { board, b, x, disabled } = c;
  const { source } = board;
  const reconnect = () => b.sync(b.load);
  return (
    <div className="pubb-notices">
      {!source.tova && board.head && <CommitLine label={t('pubb.codeAt')} c={board.head} />}
      <WorkNotice c={c} />
      <Failure error={b.err ?? ''} />
      {(b.offline || x.unreachable) && (
        <p className="pub-says" role="status">
          <Sign icon="cloud" />
          <span>
            {t('pubb.buildsUnavailable')} <LinkButton onClick={c.reload}>{t('pubb.retryLoad')}</LinkButton>
          </span>
        </p>
      )}
      {b.note && (
        <p className="pub-says" role="status">
          <Sign icon="info" />
          {b.note}
        </p>
      )}
      {board.repoUnreachable && !b.syncFail && (
        <p className="pub-says">
          <Sign is="waits" />
          <span>
            {t('pubb.repoUnreachable')}{' '}
            <LinkButton disabled={disabled} onClick={reconnect}>
              {t('pubb.repoReconnect')}
            </LinkButton>
          </span>
        </p>
      )}
      {b.pulled && (
        <p className="pub-says" role="status">
          <Sign is="passed" />
          {t('pubb.pulled', { n: b.pulled })}
        </p>
      )}
      {b.fixed && (
        <p className="pub-says" role={b.fixed.outcome === 'failed' ? 'alert' : 'status'}>
          {b.fixed.outcome === 'failed' ? <Sign is="failed" /> : <Sign icon="info" />}
          {t(`pubb.fixed.${b.fixed.outcome}`, {
            branch: b.fixed.branch,
            error: 'error' in b.fixed ? b.fixed.error : '',
          })}
        </p>
      )}
    </div>
  );
}

/** The focus list tells of builds and their fixes itself, and the checkup of the fixes that it started. */
function WorkNotice({ c: { board, b } }: { c: BoardContext }) {
  const tova = Boolean(board.source.tova);
  if (!b.busy) return null;
  const isAboutBuild = b.busy === 'build' || buildFixTarget(b.busy.replace(/^fix:/, '')) !== undefined;
  if (isFocusLayout(board) && (tova || isAboutBuild)) return null;
  return <BoardBusyBanner busy={b.busy} tova={tova} />;
}
