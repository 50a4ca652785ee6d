import { useSyncExternalStore } from 'react';
import { useStore } from '../../ui/store.ts';
import { type ChatState, chat, type ProductMessage } from '../state/chat.ts';
import { products, selectedEndpoint, selectedProduct } from '../state/products.ts';
import { filterEndpointMessages } from './merge-messages.ts';

/** How many messages are loaded, and drawn, at a time. */
export const pageSize = 40;

let last: { from: readonly unknown[]; shown: readonly ProductMessage[] } | undefined;

/** The messages of the selected endpoint: the same list for as long as nothing in it changes. */
export function shownMessages({ messages, pages }: ChatState = chat.get()): readonly ProductMessage[] {
  const selected = selectedEndpoint();
  const endpoints = selectedProduct()?.endpoints ?? [];
  const from = [messages, pages, selected?.id, endpoints.length];
  if (!last?.from.every((part, index) => part === from[index])) {
    last = { from, shown: filterEndpointMessages(messages, endpoints, selected, pages) };
  }
  return last.shown;
}

/** The index in `shownMessages` from which the list is drawn. */
export function firstShown(state: ChatState = chat.get()): number {
  const { length } = shownMessages(state);
  return Math.max(0, Math.min(state.windowStart ?? length - pageSize, length - 1));
}

/** How many messages are on disk and not loaded. */
export const olderCount = ({ pages }: ChatState = chat.get()): number =>
  pages.reduce((sum, page) => sum + (page.nextBefore ?? 0), 0);

function subscribe(changed: () => void): () => void {
  const ends = [chat.subscribe(changed), products.subscribe(changed)];
  return () => {
    for (const end of ends) end();
  };
}

export const useShownMessages = () => useSyncExternalStore(subscribe, shownMessages, shownMessages);
export const useFirstShown = () => useSyncExternalStore(subscribe, firstShown, firstShown);
export const useOlderCount = () => useStore(chat, olderCount);
