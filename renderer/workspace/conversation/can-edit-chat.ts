import { useStore } from '../../common/store.ts';
import { chat } from '../state/chat.ts';
import { type EndpointState, endpoint } from '../state/endpoint.ts';
import { isBusy } from '../state/turns.ts';

/** The selected endpoint is the person's own, not a copy of somebody else's. */
const canEditChat = (state: EndpointState | undefined = endpoint.get()): boolean =>
  state !== undefined && !state.chatSettings?.sharedFrom && !state.syncState?.sharedFrom;

export const useCanEditChat = (): boolean => useStore(endpoint, canEditChat);

/** Nothing is writing to the shown chat or reading it. */
export function isChatAtRest(): boolean {
  const { chatLoading, deletingMessageId } = chat.get();
  return !isBusy() && !chatLoading && !deletingMessageId;
}
