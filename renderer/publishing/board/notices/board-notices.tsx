import { useEffect, useRef } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { PublishSource } from '../../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { checkFixRequest } from '../../../release/board/board-acts.ts';
import { OversizeHelp } from '../../../release/oversize/oversize-help.tsx';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { dateTimeInText } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { PreflightFailureBox } from '../../builds/preflight-failure-box.tsx';
import { buildFixTarget } from '../../fixes/fix-result.ts';
import { PublishDoctorNotice } from '../../fixes/publish-doctor-notice.tsx';
import { KeystoreModal } from '../../signing/keystore-modal.tsx';
import { useBoard } from '../board-context.ts';
import { hasMobileTarget, isFocusLayout } from '../board-layout.ts';
import { isSigningDue } from '../state/board-actions.ts';
import { useBoardWork } from '../state/board-work.ts';
import { BoardBusyBanner } from './board-busy-banner.tsx';
import { CommitLine } from './commit-line.tsx';
import { FixBanner, fixLeads } from './fix-banner.tsx';
import { SyncFailureNotice } from './repository/sync-failure-notice.tsx';
import { UnpushedFixes } from './repository/unpushed-fixes.tsx';

const fixedSigns = { pushed: 'passed', failed: 'failed', nochange: 'empty' } as const;

/** What runs, and what the last action has left to say. */
export function BoardNotices() {
  const t = useT(publishMessages);
  const releaseText = useT(releaseMessages);
  const shown = useBoard();
  const { project, sharedFrom: owner, board, state, actions, extras, canAct, act } = shown;
  const { err = '', finding, preFail, note } = state;
  const fix = checkFixRequest(board.check, finding);
  const needSigning = isSigningDue(board, state);
  const closeSigning = () => {
    actions.closeSigning();
    actions.load();
  };
  return (
    <div ref={useInSight(project.id)} className="pubb-notices" aria-live="polite">
      {!board.source.tova && board.head && hasMobileTarget(board) && (
        <CommitLine label={t('pubb.codeAt')} commit={board.head} />
      )}
      {copiedFrom(board.source, project) && (
        <p className="remark">{t('pubb.folderCopy', { date: dateTimeInText(project.createdAt) })}</p>
      )}
      {owner && <p className="muted">{releaseText('store.ownerPublishesNamed', { owner })}</p>}
      <WorkNotice />
      <Failure error={err}>
        {fix && (
          <Button size="small" disabled={!canAct} onClick={() => act({ kind: 'fix', req: fix })}>
            {t('pubb.fixTova')}
          </Button>
        )}
      </Failure>
      <OversizeHelp projectId={project.id} error={err} />
      {(state.offline || extras.unreachable) && (
        <Says sign="waiting" title={t('pubb.buildsUnavailable')}>
          <LinkButton onClick={actions.load}>{t('pubb.retryLoad')}</LinkButton>
        </Says>
      )}
      {preFail && (
        <PreflightFailureBox
          failure={preFail}
          disabled={!canAct}
          onFix={(req) => act({ kind: 'fix', req })}
        />
      )}
      {/* The signing card says it itself, and that there is a key now. */}
      {note && !state.needSigning && <Says sign="due" title={note} />}
      {board.source.tova && <DoctorNotice />}
      <RepositoryNotices />
      {needSigning && (
        <KeystoreModal
          projectId={project.id}
          plan={board.source.androidSigning ?? 'fresh'}
          onClose={closeSigning}
        />
      )}
      {!fixLeads(shown) && <FixBanner />}
    </div>
  );
}

/** A folder beside the project, which nobody reads again. On other computers the project's own folder is named. */
const copiedFrom = (source: PublishSource, { dir }: ProjectRecord): boolean =>
  !source.tova && source.origin === 'folder' && source.folder !== dir;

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

/** The focus list tells of builds and their fixes itself, and of all work on an app that was made here. */
function WorkNotice() {
  const {
    board,
    state: { busy },
  } = useBoard();
  if (!busy || board.source.tova) return null;
  const isAboutBuild = busy === 'build' || buildFixTarget(busy.replace(/^fix:/, '')) !== undefined;
  if (isFocusLayout(board) && isAboutBuild) return null;
  return <BoardBusyBanner busy={busy} />;
}

function DoctorNotice() {
  const { project, board, actions, canAct, act } = useBoard();
  const loginFix = checkFixRequest(board.check, 'ios.loginServices');
  return (
    <PublishDoctorNotice
      projectId={project.id}
      tick={board.check?.at}
      disabled={!canAct}
      onChanged={() => actions.refresh(false)}
      onFixApple={loginFix && (() => act({ kind: 'fix', req: loginFix }))}
    />
  );
}

function RepositoryNotices() {
  const t = useT(publishMessages);
  const { project, board, state, actions, canAct } = useBoard();
  const { syncFail, pulled, fixed } = state;
  const place = { projectId: project.id, disabled: !canAct };
  const repoUrl = board.source.origin === 'repo' ? board.source.url : undefined;
  const reconnect = (): Promise<boolean> => actions.sync(reconnect);
  return (
    <>
      {board.repoUnreachable && !syncFail && (
        <Says sign="due" title={t('pubb.repoUnreachable')}>
          <LinkButton disabled={!canAct} onClick={reconnect}>
            {t('pubb.repoReconnect')}
          </LinkButton>
        </Says>
      )}
      {syncFail && (
        <SyncFailureNotice {...place} failure={syncFail} repoUrl={repoUrl} onToken={actions.retryWithToken} />
      )}
      {pulled && <Says sign="passed" title={t('pubb.pulled', { n: pulled })} />}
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
      <UnpushedFixes {...place} board={board} onDone={actions.load} />
    </>
  );
}
