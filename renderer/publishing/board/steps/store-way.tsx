import { Suspense } from 'react';
import { storeRowOf } from '../../../../shared/release/store-rows.ts';
import { useBoard } from '../board-context.ts';
import { StoreNextStep } from '../next-step/store-next-step.tsx';
import type { ActRunner } from '../now/act-buttons.tsx';
import { BuildRow } from './build-row.tsx';
import { InlineStorePanel } from './inline-store-panel.ts';
import { StoreSteps } from './store-steps.tsx';
import { isTestStage, TestStageSection } from './test-stage-section.tsx';

/** How the chosen system's way to its store stands, and what comes next on it. */
export function StoreWay(acts: ActRunner) {
  const { project, loggedIn, board, state, extras, os, statuses, act, canRelease } = useBoard();
  const row = storeRowOf(board, os);
  const status = statuses[os];
  const isBeingSent = state.busy === 'build';
  const progress = status.steps?.[0]?.state === 'done' && <StoreSteps steps={status.steps} />;
  const hasPlaySteps =
    loggedIn &&
    board.builds.some(({ platform, status }) => platform === os && os === 'android' && status === 'ready');
  const tellsBuild = row?.status === 'building' || row?.status === 'failed';
  return (
    <div className="pubb-flow">
      {tellsBuild && state.busyTarget !== os && <BuildRow row={row} />}
      {!isTestStage(status, extras.subs) ? (
        <>
          {!hasPlaySteps && progress}
          {!isBeingSent && !status.fixing && <StoreNextStep {...acts} />}
        </>
      ) : (
        !isBeingSent && (
          <TestStageSection
            status={status}
            build={row?.build}
            progress={progress}
            disabled={!canRelease}
            onBuild={() => act({ kind: 'build', target: 'ios' })}
          >
            <StoreNextStep bare={status.state === 'done'} {...acts} />
          </TestStageSection>
        )
      )}
      {hasPlaySteps && (
        <Suspense>
          <InlineStorePanel project={project} />
        </Suspense>
      )}
    </div>
  );
}
