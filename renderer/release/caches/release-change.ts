import { useEffect } from 'react';
import { onWindowEvent, tellWindow } from '../../ui/hooks/window-events.ts';

/** What is known of the project's way into the stores is out of date. */
export const announceReleaseChange = (projectId: string): void =>
  tellWindow('tova:release-changed', projectId);

export const onReleaseChange = (projectId: string, heard: () => void) =>
  onWindowEvent('tova:release-changed', (changedId) => changedId === projectId && heard());

/** Announces each new value of `changed`, unless it is empty. */
export function useAnnounceReleaseChange(projectId: string, changed: unknown): void {
  useEffect(() => {
    if (changed) announceReleaseChange(projectId);
  }, [projectId, changed]);
}
