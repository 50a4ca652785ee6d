import { useState } from 'react';
import { TestflightInstallGuide } from '../../../../stores/app-store/testflight/testflight-install-guide.tsx';
import { TestflightTestersPanel } from '../../../../stores/app-store/testflight/testflight-testers-panel.tsx';
import type { BoardContext } from '../../board-context.ts';

/** Under the step once TestFlight has the build: adding testers, then how they install it. */
export function TesterPanels({ c: { props, x }, panel }: { c: BoardContext; panel: 'testers' | 'install' }) {
  const { id, name } = props.project;
  // The first tester ends the step, but the answer about the addresses is still to be read.
  const [addedHere, setAddedHere] = useState(false);
  const changed = () => {
    setAddedHere(true);
    x.reload();
  };
  return (
    <>
      {(panel === 'testers' || addedHere) && (
        <TestflightTestersPanel
          inline
          projectId={id}
          viewOnly={Boolean(props.sharedFrom)}
          onChange={changed}
        />
      )}
      {panel === 'install' && (
        <TestflightInstallGuide projectId={id} appName={name} pendingInvite={x.invited > 0} />
      )}
    </>
  );
}
