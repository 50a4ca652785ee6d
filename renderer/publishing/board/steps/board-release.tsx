import { lazy, Suspense } from 'react';
import { useBoard } from '../board-context.ts';

const IosReleasePanel = lazy(async () => ({
  default: (await import('../../../stores/app-store/panel/ios-release-panel.tsx')).IosReleasePanel,
}));

/** The App Store release as a part of the board. */
export function BoardRelease() {
  const { project, canRelease, actions } = useBoard();
  return (
    <Suspense>
      <IosReleasePanel projectId={project.id} disabled={!canRelease} onChanged={actions.load} />
    </Suspense>
  );
}
