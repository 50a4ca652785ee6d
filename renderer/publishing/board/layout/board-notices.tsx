import { useEffect, useRef } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { OversizeHelp } from '../../../release/oversize/oversize-help.tsx';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { fixRequestOf } from '../../checkup/remedy.ts';
import { PreflightFailureBox } from '../../fixes/preflight-failure-box.tsx';
import { PublishDoctorNotice } from '../../fixes/publish-doctor-notice.tsx';
import { hasMobileTarget, isFocusLayout } from '../../rules/builds/board-layout.ts';
import { buildFixTarget } from '../../rules/builds/fix-result.ts';
import { KeystoreModal } from '../../signing/keystore-modal.tsx';
import type { BoardContext } from '../board-context.ts';
import { BoardBusyBanner } from '../rows/board-busy-banner.tsx';
import { SyncFailureNotice } from '../side/repository/sync-failure-notice.tsx';
import { UnpushedFixes } from '../side/repository/unpushed-fixes.tsx';
import { useBoardWork } from '../state/board-work.ts';
import { CommitLine } from './commit-line.tsx';
import { FixBanner, fixLeads } from './fix-banner.tsx';

const fixedSigns = { pushed: 'passed', failed: 'failed', nochange: 'empty' } as const;

/** What runs, and what the last action has left to say. */
export function BoardNotices({ c }: { c: BoardContext }) {
  const t = useT(publishMessages);
  const tr = useT(releaseMessages);
  const { board, b, x, disabled, act } = c;
  const owner = c.props.sharedFrom;
  const closeSigning = () => {
    b.closeSigning();
    b.load();
  };
  return (
    <div ref={useInSight(c.props.project.id)} className="pubb-notices" aria-live="polite">
      {!board.source.tova && board.head && hasMobileTarget(board) && (
        <CommitLine label={t('pubb.codeAt')} c={board.head} />
      )}
      {owner && <p className="muted">{tr('store.ownerPublishesNamed', { owner })}</p>}
      <WorkNotice c={c} />
      <Failure error={b.err ?? ''} />
      <OversizeHelp projectId={c.props.project.id} err={b.err ?? ''} />
      {(b.offline || x.unreachable) && (
        <Says sign="waiting" title={t('pubb.buildsUnavailable')}>
          <LinkButton onClick={c.reload}>{t('pubb.retryLoad')}</LinkButton>
        </Says>
      )}
      {b.preFail && (
        <PreflightFailureBox
          fail={b.preFail}
          disabled={disabled}
          onFix={(req) => act({ kind: 'fix', req })}
        />
      )}
      {/* The signing card says it itself, and that there is a key now. */}
      {b.note && !b.needSigning && <Says sign="due" title={b.note} />}
      {board.source.tova && <DoctorNotice c={c} />}
      <RepositoryNotices c={c} />
      {b.needSigning && (
        <KeystoreModal
          projectId={c.props.project.id}
          plan={board.source.androidSigning ?? 'fresh'}
          onClose={closeSigning}
        />
      )}
      {!fixLeads(c) && <FixBanner c={c} />}
    </div>
  );
}

/** How an action has ended is told up here, and its button may stand far below. */
function useInSight(projectId: string) {
  const notices = useRef<HTMLDivElement>(null);
  const { err, note, preFail, syncFail, needSigning, fixed, tovaFix } = useBoardWork(projectId);
  const outcomes = [err, note, preFail, syncFail, needSigning, fixed, tovaFix];
  const seen = useRef(outcomes);
  useEffect(() => {
    const isNew = outcomes.some((outcome) => outcome && !seen.current.includes(outcome));
    seen.current = outcomes;
    if (isNew) notices.current?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  });
  return notices;
}

/** The focus list tells of builds and their fixes itself, and the checkup of its own work. */
function WorkNotice({ c: { board, b } }: { c: BoardContext }) {
  const tova = Boolean(board.source.tova);
  if (!b.busy) return null;
  const isAboutBuild = b.busy === 'build' || buildFixTarget(b.busy.replace(/^fix:/, '')) !== undefined;
  if (isFocusLayout(board) && (tova || isAboutBuild)) return null;
  return <BoardBusyBanner busy={b.busy} tova={tova} />;
}

function DoctorNotice({ c: { board, b, props, disabled, act } }: { c: BoardContext }) {
  const login = board.check?.items.find(
    ({ id, status, fix }) => id === 'ios.loginServices' && status === 'fail' && fix?.aiFixable,
  );
  return (
    <PublishDoctorNotice
      projectId={props.project.id}
      tick={board.check?.at}
      disabled={disabled}
      onChanged={() => b.refresh(false)}
      onFixApple={login && (() => act({ kind: 'fix', req: fixRequestOf(login) }))}
    />
  );
}

function RepositoryNotices({ c }: { c: BoardContext }) {
  const t = useT(publishMessages);
  const { board, b, disabled } = c;
  const { fixed } = b;
  const place = { projectId: c.props.project.id, disabled };
  const repoUrl = board.source.origin === 'repo' ? board.source.url : undefined;
  const reconnect = (): Promise<boolean> => b.sync(reconnect);
  return (
    <>
      {board.repoUnreachable && !b.syncFail && (
        <Says sign="due" title={t('pubb.repoUnreachable')}>
          <LinkButton disabled={disabled} onClick={reconnect}>
            {t('pubb.repoReconnect')}
          </LinkButton>
        </Says>
      )}
      {b.syncFail && (
        <SyncFailureNotice {...place} fail={b.syncFail} repoUrl={repoUrl} onToken={b.retryWithToken} />
      )}
      {b.pulled && <Says sign="passed" title={t('pubb.pulled', { n: b.pulled })} />}
      {/* What stays on this computer is listed below. */}
      {fixed && fixed.outcome !== 'local' && (
        <Says
          sign={fixedSigns[fixed.outcome]}
          title={t(`pubb.fixed.${fixed.outcome}`, {
            branch: fixed.branch,
            error: 'error' in fixed ? fixed.error : '',
          })}
        />
      )}
      <UnpushedFixes {...place} board={board} onDone={b.load} />
    </>
  );
}
