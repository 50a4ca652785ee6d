import { useEffect } from 'react';
import { velmora } from '../../ui/bridge.ts';
import { useLatest } from '../../ui/hooks/use-latest.ts';

/** Hears of every change of a project: by the agent, a pull, a rollback or another computer. */
export function useProjectChange(projectId: string, onChange: () => void): void {
  const heard = useLatest(onChange);
  useEffect(
    () => velmora.onProjectChanged((changedId) => changedId === projectId && heard.current()),
    [projectId, heard],
  );
}
