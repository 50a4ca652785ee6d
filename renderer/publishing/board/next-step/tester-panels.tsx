import { useState } from 'react';
import { TestflightInstallGuide } from '../../../stores/app-store/testflight/testflight-install-guide.tsx';
import { TestflightTestersPanel } from '../../../stores/app-store/testflight/testflight-testers-panel.tsx';
import { useBoard } from '../board-context.ts';

/** Under the step once TestFlight has the build: adding testers, then how they install it. */
export function TesterPanels({ panel }: { panel: 'testers' | 'install' }) {
  const { project, sharedFrom, extras } = useBoard();
  const { id, name } = project;
  // The first tester ends the step, but the answer about the addresses is still to be read.
  const [addedHere, setAddedHere] = useState(false);
  const changed = () => {
    setAddedHere(true);
    extras.reload();
  };
  return (
    <>
      {(panel === 'testers' || addedHere) && (
        <TestflightTestersPanel inline projectId={id} viewOnly={Boolean(sharedFrom)} onChange={changed} />
      )}
      {panel === 'install' && (
        <TestflightInstallGuide projectId={id} appName={name} pendingInvite={extras.invited > 0} />
      )}
    </>
  );
}
