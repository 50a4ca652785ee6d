import { useEffect, useState } from 'react';
import type { PublishEvent } from '../../../shared/records/publishing/publishing.ts';
import { velmora } from '../../ui/bridge.ts';
import { useLatest } from '../../ui/hooks/use-latest.ts';

/**
 * Tells every step of the project's publish or build, beginning with the one it stands at.
 * Answers whether it is known yet if there is one.
 */
export function useWorkInFlight(projectId: string, onStep: (event: PublishEvent) => void): boolean {
  const [knownFor, setKnownFor] = useState<string>();
  const step = useLatest(onStep);
  useEffect(() => {
    let isOvertaken = false;
    const stop = velmora.onPublishEvent((event) => {
      if (event.projectId !== projectId) return;
      isOvertaken = true;
      step.current(event);
    });
    const ask = async () => {
      const work = await velmora.publishInflight(projectId).catch(() => null); // its next step tells of it anyway
      if (work && !isOvertaken) {
        const { startedAt } = work;
        step.current(work.last ?? { type: 'publish', projectId, startedAt, phase: 'packing' });
      }
      setKnownFor(projectId);
    };
    ask();
    return () => {
      isOvertaken = true;
      stop();
    };
  }, [projectId, step]);
  return knownFor === projectId;
}
