import { join } from 'node:path';
import { SecretFile, type SecretStore } from '../../../common/files/writing/secret-file.ts';
import type { UnsentWords } from '../../../shared/bridge/areas/chat.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';

interface Kept {
  words: UnsentWords[];
  /** When the window told of them. */
  at: string;
}

/** The newest messages of a chat, and what it makes of typed words. */
export interface SentTalk {
  messages: readonly ChatMessage[];
  asSent(typed: string): string;
}

/** What was typed and not sent, by product. Keys are typed too, so it rests encrypted. */
export class UnsentFile {
  readonly #file: SecretFile<Record<string, Kept>>;

  constructor(userData: string, secrets: SecretStore) {
    this.#file = new SecretFile(join(userData, 'unsent.bin'), secrets);
  }

  async keep(productId: string, words: UnsentWords[]): Promise<void> {
    const at = new Date().toISOString();
    const change = (kept: Record<string, Kept> = {}) => {
      const { [productId]: _, ...others } = kept;
      return words.length > 0 ? { ...others, [productId]: { words, at } } : others;
    };
    await this.#file.change(change).catch((error: unknown) => {
      console.warn('[chat] What is typed and not sent lasts only until Tova quits:', error);
    });
  }

  /** What stands in a chat of the product is no longer unsent. */
  async read(talksOf: (productId: string) => Promise<SentTalk[]>): Promise<Record<string, string>> {
    const kept = Object.entries((await this.#file.read()) ?? {});
    const texts = kept.map(async ([productId, { words, at }]) => {
      const talks = await talksOf(productId);
      const unsent = words.filter((one) => !talks.some((talk) => holds(talk, one, at)));
      return [productId, unsent.map(({ text }) => text).join('\n')] as const;
    });
    return Object.fromEntries(await Promise.all(texts));
  }
}

/** A crash can come after a message was stored and before the window has told that it is gone from the composer. */
function holds({ messages, asSent }: SentTalk, { steerId, text: typed }: UnsentWords, at: string): boolean {
  const words = asSent(typed.trim());
  return messages.some(
    ({ id, role, text, createdAt }) =>
      id === steerId || (role === 'user' && createdAt > at && text.includes(words)),
  );
}
