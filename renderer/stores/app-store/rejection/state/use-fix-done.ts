import { useEffect } from 'react';
import { onWindowEvent } from '../../../../ui/hooks/window-events.ts';

/** For what the agent may have written while it dealt with the rejection. */
export function useFixDone(projectId: string, heard: () => void): void {
  useEffect(
    () => onWindowEvent('tova:reject-fix-done', (done) => done.projectId === projectId && heard()),
    [projectId, heard],
  );
}
