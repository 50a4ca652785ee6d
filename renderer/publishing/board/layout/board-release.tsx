import { lazy, Suspense } from 'react';
import { osPublishStatus } from '../../../release/progress/os-status.ts';
import type { BoardContext } from '../board-context.ts';
import { isTestStage, testStageNeedsYou } from '../rows/test-stage-section.tsx';

const IosReleasePanel = lazy(async () => ({
  default: (await import('../../../stores/app-store/panel/ios-release-panel.tsx')).IosReleasePanel,
}));

/** The App Store release as a part of the board. */
export function BoardRelease({ c, quiet }: { c: BoardContext; quiet?: boolean }) {
  return (
    <Suspense>
      <IosReleasePanel
        projectId={c.props.project.id}
        disabled={c.releaseDisabled}
        quiet={quiet}
        onChanged={c.reload}
      />
    </Suspense>
  );
}

/** Where no row holds it, it follows TestFlight, and keeps quiet while that comes first. */
export function ReleaseAfterTest({ c }: { c: BoardContext }) {
  const status = osPublishStatus(c.board, c.x, c.platform.value, c.b);
  if (!c.props.loggedIn || c.adding || !isTestStage(status, c.x.subs)) return null;
  return <BoardRelease c={c} quiet={status.building || testStageNeedsYou(status)} />;
}
