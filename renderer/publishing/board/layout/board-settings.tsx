import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { TestflightTestersPanel } from '../../../stores/app-store/testflight/testflight-testers-panel.tsx';
import { IosPushKeyPanel } from '../../../stores/push/ios-push-key-panel.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { CheckList } from '../../checkup/check-list.tsx';
import { hasMobileTarget, isFocusLayout } from '../../rules/builds/board-layout.ts';
import { signingFold } from '../../rules/builds/signing-fold.ts';
import { KeystoreDisclosure } from '../../signing/keystore-disclosure.tsx';
import type { BoardContext } from '../board-context.ts';
import { BuildHistory } from '../rows/build-history.tsx';
import { ReviewLoginSection } from '../side/next/board-review-login.tsx';
import { isAboutCheckup, nextStepOf, storePanelOf } from '../side/next/next-step-of.ts';
import { RemoteActivityFold } from '../side/remote-activity-fold.tsx';
import { StoreAccountBar } from '../side/store-account-bar.tsx';
import { VersionCell } from '../steps/version/version-cell.tsx';

/** What few people need, each behind its name. */
export function BoardFolds({ c }: { c: BoardContext }) {
  const { board, x, props, platform } = c;
  const t = useT(publishMessages);
  const projectId = props.project.id;
  const signing = platform.value === 'android' && signingFold(board, x.subs);
  const hasTesters =
    platform.value === 'ios' &&
    Boolean(x.testers) &&
    storePanelOf({ board, extras: x, os: 'ios' }) !== 'testers';
  return (
    <>
      {hasTesters && <TestflightTestersPanel projectId={projectId} onChange={x.reload} />}
      {platform.value === 'ios' && x.push?.key && (
        <IosPushKeyPanel projectId={projectId} teamId={x.lock?.teamId} onChange={x.reload} />
      )}
      {platform.value === 'ios' && props.loggedIn && board.source.targets.includes('ios') && (
        <ReviewLoginSection c={c} />
      )}
      {signing && <KeystoreDisclosure projectId={projectId} title={t('pubb.androidSigning')} {...signing} />}
      {props.loggedIn && <RemoteActivityFold projectId={projectId} tick={board} />}
      {hasMobileTarget(board) && <BuildHistory board={board} os={platform.value} />}
    </>
  );
}

function pointsAtCheckup({ board, x, platform, checkupAsked }: BoardContext): boolean {
  if (isFocusLayout(board) || !hasMobileTarget(board)) return checkupAsked;
  return isAboutCheckup(nextStepOf({ board, extras: x, os: platform.value }));
}

export function BoardCheckup({ c, bare }: { c: BoardContext; bare?: boolean }) {
  const { board, b, props, platform, disabled, act } = c;
  return (
    <CheckList
      check={board.check}
      platform={isFocusLayout(board) ? platform.value : undefined}
      projectId={props.project.id}
      tova={Boolean(board.source.tova)}
      disabled={disabled}
      fixing={b.busy?.match(/^fix:(.*)/)?.[1]}
      checking={b.busy === 'check'}
      pointedAt={pointsAtCheckup(c)}
      bare={bare}
      onFix={(req) => act({ kind: 'fix', req })}
      onRerun={b.check}
    />
  );
}

/** The version stands here only where no row shows it. */
export function BoardAccounts({ c }: { c: BoardContext }) {
  const { board, platform, disabled } = c;
  const isFocus = isFocusLayout(board);
  return (
    <StoreAccountBar
      targets={isFocus ? [platform.value] : board.source.targets}
      extras={c.x}
      built={board.builds.length > 0}
      loggedIn={c.props.loggedIn}
      onSetup={c.setAcct}
      extra={
        isFocus && <VersionCell board={board} os={platform.value} disabled={disabled} save={c.saveVersion} />
      }
    />
  );
}

/** The body of "Accounts & settings". */
export function BoardSettings({ c }: { c: BoardContext }) {
  return (
    <div className="lines">
      <BoardAccounts c={c} />
      <BoardFolds c={c} />
      <BoardCheckup c={c} />
    </div>
  );
}
