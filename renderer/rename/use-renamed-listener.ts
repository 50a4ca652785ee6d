import { useEffect } from 'react';
import { useLatest } from '../ui/hooks/use-latest.ts';
import { onWindowEvent } from '../ui/hooks/window-events.ts';

/** For views that show an app's names or texts: a rename may have changed them. */
export function useRenamedListener(projectId: string, callback: () => unknown): void {
  const latest = useLatest(callback);
  useEffect(
    () => onWindowEvent('tova:renamed', (renamedId) => renamedId === projectId && latest.current()),
    [projectId, latest],
  );
}
