import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { turnMessages } from '../../../messages/turn/turn-messages.ts';
import { storeRowOf } from '../../../release/progress/store-rows.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';
import { FixGuardBanner } from '../../fixes/fix-guard-banner.tsx';
import { FixResultBanner } from '../../fixes/fix-result-banner.tsx';
import { isFocusLayout } from '../../rules/builds/board-layout.ts';
import {
  buildFixTarget,
  type FixTurnResult,
  fixPlatform,
  isFixForOlderBuild,
  isFixResolved,
} from '../../rules/builds/fix-result.ts';
import type { BoardContext } from '../board-context.ts';
import { turnUndoAction } from '../side/turn-undo-action.tsx';

/** The fix that waits for the person's word. A failed trial build has a box of its own. */
function shownFix({ board, b: { tovaFix } }: BoardContext): FixTurnResult | undefined {
  return tovaFix?.preflight || (tovaFix && isFixForOlderBuild(board, tovaFix.req)) ? undefined : tovaFix;
}

/** The mended build is the next thing to do, so it takes the place of "Now". */
export function fixLeads(c: BoardContext): boolean {
  const { board, b, platform } = c;
  const fix = shownFix(c);
  const isBuilding = b.busy === 'build' || storeRowOf(board, platform.value)?.status === 'building';
  return (
    isFocusLayout(board) &&
    fix?.changed === true &&
    buildFixTarget(fix.req.id) === platform.value &&
    !isBuilding
  );
}

export function FixBanner({ c }: { c: BoardContext }) {
  const t = useT(publishMessages);
  const turn = useT(turnMessages);
  const { board, b, platform, disabled, act } = c;
  const projectId = c.props.project.id;
  const fix = shownFix(c);
  if (!fix) return null;

  const os = fixPlatform(fix.req.id);
  if (platform.multi && os && os !== platform.value) {
    return (
      <Says
        sign="due"
        title={turn('turn.fixOtherOs', {
          os: turn(os === 'ios' ? 'turn.osIos' : 'turn.osAndroid'),
          title: fix.title,
        })}
      >
        <LinkButton onClick={() => platform.set(os)}>{turn('turn.fixOtherOsOpen')}</LinkButton>
      </Says>
    );
  }

  const target = buildFixTarget(fix.req.id);
  const onRebuild =
    target &&
    (() => {
      b.setTovaFix(undefined);
      act({ kind: 'build', target });
    });
  const shared = { fix, projectId, disabled, onRebuild };
  if (fix.violations?.length) {
    const onRestored = (left: FixTurnResult | null) => {
      b.setTovaFix(left ?? undefined);
      return left ? b.load() : b.check();
    };
    return <FixGuardBanner {...shared} onRestored={onRestored} />;
  }
  return (
    <FixResultBanner
      {...shared}
      rebuildDisabled={c.releaseDisabled}
      quiet={isFocusLayout(board) && !fixLeads(c)}
      resolved={isFixResolved(fix, board.check)}
      onUndo={turnUndoAction(b, projectId, t)}
      onKeep={() => b.setTovaFix(undefined)}
      onRedo={() => act({ kind: 'fix', req: fix.req })}
    />
  );
}
