import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { storeRowOf } from '../../../../shared/release/store-rows.ts';
import { turnMessages } from '../../../messages/turn/turn-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';
import {
  buildFixTarget,
  type FixTurnResult,
  fixPlatform,
  isFixForOlderBuild,
  isFixResolved,
} from '../../fixes/fix-result.ts';
import { FixResultBanner } from '../../fixes/fix-result-banner.tsx';
import { FixGuardBanner } from '../../fixes/guard/fix-guard-banner.tsx';
import { turnUndoAction } from '../../fixes/turn-undo-action.tsx';
import { type ShownBoard, useBoard } from '../board-context.ts';
import { isFocusLayout } from '../board-layout.ts';

/** The fix that waits for the person's word. A failed trial build has a box of its own. */
function shownFix({ board, state: { tovaFix } }: ShownBoard): FixTurnResult | undefined {
  return tovaFix?.preflight || (tovaFix && isFixForOlderBuild(board, tovaFix.req)) ? undefined : tovaFix;
}

/** The mended build is the next thing to do, so it takes the place of "Now". */
export function fixLeads(shown: ShownBoard): boolean {
  const { board, state, os } = shown;
  const fix = shownFix(shown);
  const isBuilding = state.busy === 'build' || storeRowOf(board, os)?.status === 'building';
  return isFocusLayout(board) && fix?.changed === true && buildFixTarget(fix.req.id) === os && !isBuilding;
}

export function FixBanner() {
  const t = useT(publishMessages);
  const turn = useT(turnMessages);
  const shown = useBoard();
  const { board, actions, os, showSystem, canAct, canRelease, act } = shown;
  const projectId = shown.project.id;
  const fix = shownFix(shown);
  if (!fix) return null;

  const other = fixPlatform(fix.req.id);
  if (other && other !== os) {
    return (
      <Says
        sign="due"
        title={turn('turn.fixOtherOs', {
          os: turn(other === 'ios' ? 'turn.osIos' : 'turn.osAndroid'),
          title: fix.title,
        })}
      >
        <LinkButton onClick={() => showSystem(other)}>{turn('turn.fixOtherOsOpen')}</LinkButton>
      </Says>
    );
  }

  const target = buildFixTarget(fix.req.id);
  const onRebuild =
    target &&
    (() => {
      actions.setTovaFix(undefined);
      act({ kind: 'build', target });
    });
  const shared = { fix, projectId, disabled: !canAct, onRebuild };
  if (fix.violations?.length) {
    const onRestored = (left: FixTurnResult | null) => {
      actions.setTovaFix(left ?? undefined);
      return left ? actions.load() : actions.check();
    };
    return <FixGuardBanner {...shared} onRestored={onRestored} />;
  }
  return (
    <FixResultBanner
      {...shared}
      rebuildDisabled={!canRelease}
      quiet={isFocusLayout(board) && !fixLeads(shown)}
      resolved={isFixResolved(fix, board.check)}
      onUndo={turnUndoAction(fix, actions, projectId, t)}
      onKeep={() => actions.setTovaFix(undefined)}
      onRedo={() => act({ kind: 'fix', req: fix.req })}
    />
  );
}
