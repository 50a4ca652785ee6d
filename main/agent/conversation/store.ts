import { makeQueues } from '../../../common/waiting/queue.ts';
import type { ConversationPage } from '../../../shared/bridge/areas/chat.ts';
import type { AssistantMessage, ChatMessage, ReplyRating } from '../../../shared/records/chat-message.ts';
import { chatStamp, readChatFile, type StoredChat, writeChatFile } from './chat-file.ts';
import { buildView, chatViewPageSize, currentView, pageOf, readViewPage } from './chat-view.ts';
import { type Conversation, parseConversation } from './conversation.ts';
import { forReader } from './notes.ts';

/** The messages of a conversation, page by page. */
interface Pages {
  revision: string;
  count: number;
  pageWith(messageId: string): number | undefined;
  read(page: number): ChatMessage[] | Promise<ChatMessage[]>;
}

/** The conversations of all projects. Whatever is asked about one project runs in the order of asking. */
export class ConversationStore {
  readonly #serial = makeQueues();
  /** Projects whose conversation came back from a backup in this run. */
  readonly #recovered = new Set<string>();

  read(projectDir: string): Promise<Conversation> {
    return this.#serial(projectDir, async () => (await this.#read(projectDir)).conversation);
  }

  /**
   * Reads, changes and writes with nobody in between. The very one that was handed over writes nothing. What has to
   * happen with the change or not at all is `together`'s: by then there is room for the new text, and if it throws, the
   * old one stays. It answers how to take back what it did.
   */
  change(
    projectDir: string,
    change: (conversation: Conversation) => Conversation | Promise<Conversation>,
    together?: () => Promise<() => Promise<unknown>>,
  ): Promise<Conversation> {
    return this.#serial(projectDir, async () => {
      const stored = await this.#read(projectDir);
      const wanted = await change(stored.conversation);
      if (wanted === stored.conversation) return wanted;
      const changed = parseConversation(wanted);
      await writeChatFile(projectDir, JSON.stringify(changed), stored.text, together);
      await this.#renewView(projectDir, changed.messages);
      return changed;
    });
  }

  async rate(projectDir: string, messageId: string, rating: ReplyRating): Promise<AssistantMessage> {
    const { messages } = await this.change(projectDir, (stored) => {
      const rated = { ...findReply(stored.messages, messageId), rating };
      return { ...stored, messages: stored.messages.map((one) => (one.id === messageId ? rated : one)) };
    });
    return findReply(messages, messageId);
  }

  findMessages(projectDir: string, ids: readonly string[]): Promise<ChatMessage[]> {
    return this.#withPages(projectDir, async ({ pageWith, read }) => {
      const pages = [...new Set(ids.map(pageWith))].filter((page) => page !== undefined);
      const messages = await Promise.all(pages.map(read));
      return messages
        .flat()
        .filter(({ id }) => ids.includes(id))
        .map(forReader);
    });
  }

  /** The messages before a position; the newest ones when none is given or the conversation has changed since. */
  page(projectDir: string, before?: number, known?: string): Promise<ConversationPage> {
    return this.#withPages(projectDir, async ({ revision, count, read }) => {
      const reset = Boolean(known) && known !== revision;
      const end = reset || before === undefined ? count : Math.min(before, count);
      const start = Math.max(0, end - chatViewPageSize);
      const pages = end === 0 ? [] : [...new Set([pageOf(start), pageOf(end - 1)])];
      const offset = start % chatViewPageSize;
      const found = (await Promise.all(pages.map(read))).flat().slice(offset, offset + end - start);
      const messages = found.map(forReader);
      const recovered = this.#recovered.has(projectDir);
      return { messages, total: count, nextBefore: start || null, revision, reset, recovered };
    });
  }

  async #read(projectDir: string): Promise<StoredChat> {
    const stored = await readChatFile(projectDir);
    if (stored.recovered) this.#recovered.add(projectDir);
    return stored;
  }

  /** From the view when it is current and whole; else from the conversation itself, and the view is made anew. */
  #withPages<T>(projectDir: string, use: (pages: Pages) => Promise<T>): Promise<T> {
    return this.#serial(projectDir, async () => {
      const view = await currentView(projectDir);
      const found =
        view &&
        (await use({
          revision: view.source,
          count: view.count,
          pageWith: (id) => (Object.hasOwn(view.locations, id) ? view.locations[id] : undefined),
          read: (page) => readViewPage(projectDir, view, page),
        }).catch(() => undefined));
      if (found) return found;
      const { messages } = (await this.#read(projectDir)).conversation;
      const revision = await chatStamp(projectDir);
      if (revision !== 'missing') await this.#renewView(projectDir, messages);
      return use(pagesOf(messages, revision));
    });
  }

  /** The view only saves time: a full disk must not keep anybody from reading or writing the chat. */
  async #renewView(projectDir: string, messages: readonly ChatMessage[]): Promise<void> {
    await buildView(projectDir, messages).catch((error: unknown) => {
      console.warn(`[chat] The pages of ${projectDir} could not be made:`, error);
    });
  }
}

const pagesOf = (messages: readonly ChatMessage[], revision: string): Pages => ({
  revision,
  count: messages.length,
  pageWith(messageId) {
    const position = messages.findIndex(({ id }) => id === messageId);
    return position < 0 ? undefined : pageOf(position);
  },
  read: (page) => messages.slice(page * chatViewPageSize, (page + 1) * chatViewPageSize),
});

function findReply(messages: readonly ChatMessage[], messageId: string): AssistantMessage {
  const message = messages.find(({ id }) => id === messageId);
  if (message?.role !== 'assistant') throw new Error('MESSAGE_NOT_FOUND');
  return message;
}
