import { storeRowOf } from '../../../../shared/release/store-rows.ts';
import { useBoard } from '../board-context.ts';
import { hasBothSystems, hasMobileTarget, isFocusLayout, shownRows } from '../board-layout.ts';
import { StoreNextStep } from '../next-step/store-next-step.tsx';
import { BoardStorePanel } from './board-store-panel.tsx';
import { BoardTargetRow } from './board-target-row.tsx';
import { StoreSteps } from './store-steps.tsx';
import { isTestStage, TestStageSection } from './test-stage-section.tsx';

/** The working part of the board: the rows, and how the chosen system's way to its store stands. */
export function BoardFlow({ web }: { web?: 'only' | 'skip' }) {
  const { board, state, os, adding, playStepsShown } = useBoard();
  if (adding) return null;
  return (
    <div className="pubb-flow">
      {shownRows(board, { web, os, busyTarget: state.busyTarget }).map((row) => (
        <BoardTargetRow key={row.target} row={row} bare={hasBothSystems(board) && row.target !== 'web'} />
      ))}
      {web !== 'only' && hasMobileTarget(board) && <StoreWay />}
      {web !== 'only' && playStepsShown && <BoardStorePanel />}
    </div>
  );
}

function StoreWay() {
  const { board, state, extras, os, statuses, act, canRelease, playStepsShown } = useBoard();
  const status = statuses[os];
  const progress = status.steps?.[0]?.state === 'done' && <StoreSteps steps={status.steps} />;
  if (!isTestStage(status, extras.subs)) {
    return (
      <>
        {!playStepsShown && progress}
        {state.busy !== 'build' && !status.fixing && <StoreNextStep />}
      </>
    );
  }
  if (state.busy === 'build') return null;
  return (
    <TestStageSection
      status={status}
      build={storeRowOf(board, 'ios')?.build}
      progress={progress}
      disabled={!canRelease}
      named={isFocusLayout(board)}
      onBuild={() => act({ kind: 'build', target: 'ios' })}
    >
      <StoreNextStep bare={status.state === 'done'} />
    </TestStageSection>
  );
}
