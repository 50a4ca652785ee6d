import { lazy, Suspense } from 'react';
import { useBoard } from '../board-context.ts';
import { isTestStage, testStageNeedsYou } from './test-stage-section.tsx';

const IosReleasePanel = lazy(async () => ({
  default: (await import('../../../stores/app-store/panel/ios-release-panel.tsx')).IosReleasePanel,
}));

/** The App Store release as a part of the board. */
export function BoardRelease({ quiet }: { quiet?: boolean }) {
  const { project, canRelease, actions } = useBoard();
  return (
    <Suspense>
      <IosReleasePanel projectId={project.id} disabled={!canRelease} quiet={quiet} onChanged={actions.load} />
    </Suspense>
  );
}

/** Where no row holds it, it follows TestFlight, and keeps quiet while that comes first. */
export function ReleaseAfterTest() {
  const { extras, os, statuses, loggedIn, adding } = useBoard();
  const status = statuses[os];
  if (!loggedIn || adding || !isTestStage(status, extras.subs)) return null;
  return <BoardRelease quiet={status.building || testStageNeedsYou(status)} />;
}
