import { join } from 'node:path';
import { SecretFile, type SecretStore } from '../../../common/files/secret-file.ts';
import type { UnsentWords } from '../../../shared/bridge/areas/chat.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import { findSecrets } from './keep-secrets.ts';

interface Kept {
  words: UnsentWords[];
  /** When the window told of them. */
  at: string;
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

  /** `messagesOf` answers the newest messages of a product: what stands there is no longer unsent. */
  async read(messagesOf: (productId: string) => Promise<ChatMessage[]>): Promise<Record<string, string>> {
    const kept = Object.entries((await this.#file.read()) ?? {});
    const texts = kept.map(async ([productId, { words, at }]) => {
      const messages = await messagesOf(productId);
      const unsent = words.filter((one) => !messages.some((message) => holds(message, one, at)));
      return [productId, unsent.map(({ text }) => text).join('\n')] as const;
    });
    return Object.fromEntries(await Promise.all(texts));
  }
}

/** A crash can come after a message was stored and before the window has told that it is gone from the composer. */
function holds({ id, role, text, createdAt }: ChatMessage, words: UnsentWords, at: string): boolean {
  if (id === words.steerId) return true;
  return role === 'user' && createdAt > at && text.includes(findSecrets(words.text.trim()).text);
}
