import { useStore } from '../../ui/store.ts';
import { chat } from '../state/chat.ts';
import { cloud } from '../state/cloud.ts';
import { useEndpoint } from '../state/endpoint.ts';
import { isBusy } from '../state/turns.ts';

/** The selected endpoint is the person's own, not a copy of somebody else's. */
export function useCanEditChat(): boolean {
  const projectId = useEndpoint('projectId') ?? '';
  const owner = useStore(cloud, ({ sharedFrom }) => sharedFrom[projectId]);
  return projectId !== '' && !owner;
}

/** Nothing is writing to the shown chat or reading it. */
export function isChatAtRest(): boolean {
  const { chatLoading, deletingMessageId } = chat.get();
  return !isBusy() && !chatLoading && !deletingMessageId;
}
