import type { ConversationPage, MessageShots } from '../../../shared/bridge/areas/chat.ts';
import { productIdOf } from '../../../shared/products/products.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { makeStore, patch } from '../../ui/store.ts';
import { isInSelectedProduct } from './products.ts';

/** A message with the endpoint whose conversation holds it; one that only this window has added names none. */
export type ProductMessage = ChatMessage & { endpointId?: string };

/** What has been loaded of one endpoint's conversation. */
export type LoadedPage = ConversationPage & { projectId: string };

/** The chat of the selected product. */
export interface ChatState {
  pages: readonly LoadedPage[];
  /** Of all endpoints, by time. */
  messages: readonly ProductMessage[];
  messageShots: MessageShots;
  /** The first message that is drawn, from a scroll upwards until the next send; else the newest forty are. */
  windowStart?: number;
  chatLoading: boolean;
  chatLoadError?: string;
  loadingEarlier: boolean;
  deletingMessageId?: string;
  /** The line above the composer. */
  notice?: string;
}

export const emptyChat: ChatState = {
  pages: [],
  messages: [],
  messageShots: {},
  chatLoading: false,
  loadingEarlier: false,
};

export const chat = makeStore(emptyChat);

export const showNotice = (notice: string | undefined): void => patch(chat, { notice });

/** By product: what went wrong there while another was shown. */
const waitingNotices = new Map<string, string>();

/** For work that may outlast the selection: the notice waits for its product, and shows in no other. */
export function showNoticeFor(project: ProjectRecord, notice: string): void {
  if (isInSelectedProduct(project)) showNotice(notice);
  else waitingNotices.set(productIdOf(project), notice);
}

/** Replaces the notice by the one that has waited for this product, if any. */
export function showWaitingNotice(productId: string): void {
  showNotice(waitingNotices.get(productId));
  waitingNotices.delete(productId);
}

/** Adds to the end of the chat what it doesn't hold yet. */
export function appendMessages(added: readonly ProductMessage[]): void {
  const { messages } = chat.get();
  const unknown = added.filter(({ id }) => !messages.some((message) => message.id === id));
  if (unknown.length > 0) patch(chat, { messages: [...messages, ...unknown] });
}

export const setMessageShots = (messageId: string, shots: string[]): void =>
  chat.set((now) => ({ ...now, messageShots: { ...now.messageShots, [messageId]: shots } }));
