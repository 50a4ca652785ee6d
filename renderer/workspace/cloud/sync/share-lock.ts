import { useStore } from '../../../ui/store.ts';
import { cloud } from '../../state/cloud.ts';
import { type EndpointState, endpoint } from '../../state/endpoint.ts';
import { useBusy } from '../../state/turns.ts';

/** The name of whoever else has the turn in the selected project. */
export function shareLockedBy(state: EndpointState | undefined = endpoint.get()): string | undefined {
  const lock = state?.syncState?.shared?.lock;
  return lock && !lock.mine ? lock.name : undefined;
}

/** While a turn runs here, the lock is ours whatever was heard last. */
export function useShareLockedBy(): string | undefined {
  const name = useStore(endpoint, shareLockedBy);
  return useBusy() ? undefined : name;
}

export function usePulling(): boolean {
  const projectId = useStore(endpoint, (now) => now?.projectId ?? '');
  return useStore(cloud, ({ pulling }) => pulling.includes(projectId));
}
