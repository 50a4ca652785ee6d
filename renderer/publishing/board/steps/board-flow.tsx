import { Suspense } from 'react';
import { storeRowOf } from '../../../../shared/release/store-rows.ts';
import { useBoard } from '../board-context.ts';
import { hasBothSystems, shownRows } from '../board-layout.ts';
import { StoreNextStep } from '../next-step/store-next-step.tsx';
import type { ActRunner } from '../now/act-buttons.tsx';
import { BoardTargetRow } from './board-target-row.tsx';
import { InlineStorePanel } from './inline-store-panel.ts';
import { StoreSteps } from './store-steps.tsx';
import { isTestStage, TestStageSection } from './test-stage-section.tsx';

interface BoardFlowProps extends ActRunner {
  web?: 'only' | 'skip';
}

/** The working part of the board: the rows, and how the chosen system's way to its store stands. */
export function BoardFlow({ web, ...acts }: BoardFlowProps) {
  const { board, state, os } = useBoard();
  return (
    <div className="pubb-flow">
      {shownRows(board, { web, os, busyTarget: state.busyTarget }).map((row) => (
        <BoardTargetRow key={row.target} row={row} bare={hasBothSystems(board) && row.target !== 'web'} />
      ))}
      {web !== 'only' && <StoreWay {...acts} />}
    </div>
  );
}

function StoreWay(acts: ActRunner) {
  const { project, loggedIn, board, state, extras, os, statuses, act, canRelease } = useBoard();
  const status = statuses[os];
  const isBeingSent = state.busy === 'build';
  const progress = status.steps?.[0]?.state === 'done' && <StoreSteps steps={status.steps} />;
  const hasPlaySteps =
    loggedIn &&
    board.builds.some(({ platform, status }) => platform === os && os === 'android' && status === 'ready');
  if (!isTestStage(status, extras.subs)) {
    return (
      <>
        {!hasPlaySteps && progress}
        {!isBeingSent && !status.fixing && <StoreNextStep {...acts} />}
        {hasPlaySteps && (
          <Suspense>
            <InlineStorePanel project={project} />
          </Suspense>
        )}
      </>
    );
  }
  if (isBeingSent) return null;
  return (
    <TestStageSection
      status={status}
      build={storeRowOf(board, 'ios')?.build}
      progress={progress}
      disabled={!canRelease}
      onBuild={() => act({ kind: 'build', target: 'ios' })}
    >
      <StoreNextStep bare={status.state === 'done'} {...acts} />
    </TestStageSection>
  );
}
