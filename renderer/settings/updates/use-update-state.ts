import { useEffect, useState } from 'react';
import type { UpdaterState } from '../../../shared/bridge/areas/app.ts';
import { velmora } from '../../ui/bridge.ts';

/** Missing until the main process has told it. */
export function useUpdateState(): UpdaterState | undefined {
  const [state, setState] = useState<UpdaterState>();
  useEffect(() => {
    const stop = velmora.onUpdateState(setState);
    velmora.updateState().then(
      (asked) => setState((pushed) => pushed ?? asked),
      () => {}, // the next change is pushed anyway
    );
    return stop;
  }, []);
  return state;
}
