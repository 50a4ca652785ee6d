import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { PublishTranslate } from '../../../release/progress/os-texts.ts';
import { TestflightTestersPanel } from '../../../stores/app-store/testflight/testflight-testers-panel.tsx';
import { IosPushKeyPanel } from '../../../stores/push/ios-push-key-panel.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { BuildHistory } from '../../builds/build-history.tsx';
import { CheckList } from '../../checkup/check-list.tsx';
import { KeystoreDisclosure } from '../../signing/keystore-disclosure.tsx';
import { signingFold } from '../../signing/signing-fold.ts';
import { type ShownBoard, useBoard } from '../board-context.ts';
import { hasMobileTarget, isFocusLayout } from '../board-layout.ts';
import { ReviewLoginSection } from '../next-step/board-review-login.tsx';
import { isAboutCheckup, nextStepOf, storePanelOf } from '../next-step/next-step-of.ts';
import { RemoteActivityFold } from './remote-activity-fold.tsx';
import { StoreAccountLine } from './store-account-line.tsx';

/** What few people need, each behind its name. */
export function BoardFolds() {
  const { project, loggedIn, board, extras, os } = useBoard();
  const t = useT(publishMessages);
  const projectId = project.id;
  const signing = os === 'android' && signingFold(board, extras.subs);
  const hasTesters = os === 'ios' && Boolean(extras.testers) && storePanelOf(board, extras, os) !== 'testers';
  return (
    <>
      {hasTesters && <TestflightTestersPanel projectId={projectId} onChange={extras.reload} />}
      {os === 'ios' && extras.push?.key && (
        <IosPushKeyPanel projectId={projectId} teamId={extras.lock?.teamId} onChange={extras.reload} />
      )}
      {os === 'ios' && loggedIn && board.source.targets.includes('ios') && <ReviewLoginSection />}
      {signing && <KeystoreDisclosure projectId={projectId} title={t('pubb.androidSigning')} {...signing} />}
      {loggedIn && <RemoteActivityFold projectId={projectId} tick={board} />}
      <BuildHistory board={board} os={os} />
    </>
  );
}

function pointsAtCheckup(shown: ShownBoard, t: PublishTranslate): boolean {
  const { board, extras, os, statuses, checkupAsked } = shown;
  if (isFocusLayout(board) || !hasMobileTarget(board)) return checkupAsked;
  return isAboutCheckup(nextStepOf({ board, extras, status: statuses[os], gate: 'ok' }, t));
}

export function BoardCheckup({ bare }: { bare?: boolean }) {
  const t = useT(publishMessages);
  const shown = useBoard();
  const { project, board, state, actions, os, canAct, act } = shown;
  return (
    <CheckList
      check={board.check}
      platform={os}
      projectId={project.id}
      tova={Boolean(board.source.tova)}
      disabled={!canAct}
      fixing={state.busy?.match(/^fix:(.*)/)?.[1]}
      checking={state.busy === 'check'}
      pointedAt={pointsAtCheckup(shown, t)}
      bare={bare}
      onFix={(req) => act({ kind: 'fix', req })}
      onRerun={actions.check}
    />
  );
}

/** The body of "Accounts & settings". */
export function BoardSettings() {
  return (
    <div className="lines">
      <StoreAccountLine />
      <BoardFolds />
      <BoardCheckup />
    </div>
  );
}
