import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { StoreBoardRow } from '../../../../shared/records/publishing/publish-board.ts';
import { storeAccountState } from '../../../release/progress/store-account.ts';
import { useT } from '../../../ui/language/locale.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { fixRefusal } from '../../builds/build-failure.ts';
import { BuildFailureBox } from '../../builds/build-failure-box.tsx';
import { CloudBuildProgress } from '../../builds/cloud-build-progress.tsx';
import { escalationOf } from '../../builds/escalation.ts';
import { useBoard } from '../board-context.ts';
import { VersionCell } from '../settings/version-cell.tsx';

/** A system's build that runs, or why it failed. */
export function BuildRow({ row }: { row: StoreBoardRow }) {
  const t = useT(publishMessages);
  const { board, state, extras, canAct, act } = useBoard();
  const { target, status, build, codeSince } = row;
  const failed = status === 'failed' ? build : undefined;
  const account = storeAccountState(target === 'ios' ? 'apple' : 'google', extras);
  return (
    <div className="pubb-row">
      <div className="line">
        {status === 'building' && <CloudBuildProgress build={build} />}
        <VersionCell os={target} />
        {failed?.log_url && (
          <OutsideLink className="last" href={failed.log_url}>
            {t('pubb.log')}
          </OutsideLink>
        )}
      </div>
      {failed && (
        <BuildFailureBox
          build={failed}
          target={target}
          disabled={!canAct}
          autoFixing={state.busy === `fix:build-${target}`}
          refuse={fixRefusal(failed, codeSince)}
          escalate={escalationOf(board, target, account === 'own')}
          onFix={(req) => act({ kind: 'fix', req })}
        />
      )}
    </div>
  );
}
