import { osPublishStatus } from '../../../release/progress/os-status.ts';
import { storeRowOf } from '../../../release/progress/store-rows.ts';
import { hasMobileTarget, shownRows } from '../../rules/builds/board-layout.ts';
import type { BoardContext } from '../board-context.ts';
import { BoardTargetRow } from '../rows/board-target-row.tsx';
import { isTestStage, TestStageSection } from '../rows/test-stage-section.tsx';
import { StoreNextStep } from '../side/next/store-next-step.tsx';
import { StoreSteps } from '../steps/store-steps.tsx';
import { BoardStorePanel } from './board-store-panel.tsx';

/** The working part of the board: the rows, and how the chosen system's way to its store stands. */
export function BoardFlow({ c, web }: { c: BoardContext; web?: 'only' | 'skip' }) {
  const { board, b, platform } = c;
  if (c.adding) return null;
  return (
    <div className="pubb-flow">
      {shownRows(board, { web, os: platform.value, busyTarget: b.busyTarget }).map((row) => (
        <BoardTargetRow key={row.target} c={c} row={row} bare={platform.multi && row.target !== 'web'} />
      ))}
      {web !== 'only' && hasMobileTarget(board) && <StoreWay c={c} />}
      {web !== 'only' && c.andInline && <BoardStorePanel c={c} />}
    </div>
  );
}

function StoreWay({ c }: { c: BoardContext }) {
  const { board, b, x, platform, act } = c;
  const status = osPublishStatus(board, x, platform.value, b);
  const progress = status.steps?.[0]?.state === 'done' && <StoreSteps steps={status.steps} />;
  if (!isTestStage(status, x.subs)) {
    return (
      <>
        {!c.andInline && progress}
        {b.busy !== 'build' && !status.fixing && <StoreNextStep c={c} />}
      </>
    );
  }
  if (b.busy === 'build') return null;
  return (
    <TestStageSection
      status={status}
      build={storeRowOf(board, 'ios')?.build}
      progress={progress}
      disabled={c.releaseDisabled}
      onBuild={() => act({ kind: 'build', target: 'ios' })}
    >
      <StoreNextStep c={c} bare={status.state === 'done'} />
    </TestStageSection>
  );
}
