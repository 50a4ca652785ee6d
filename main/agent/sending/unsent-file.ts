import { join } from 'node:path';
import { SecretFile, type SecretStore } from '../../../common/files/writing/secret-file.ts';
import { type UnsentWords, unsentWhileMaking } from '../../../shared/bridge/areas/chat.ts';
import { productIdOf } from '../../../shared/products/products.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';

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

  keep(productId: string, words: UnsentWords[]): Promise<void> {
    const at = new Date().toISOString();
    return this.#change(({ [productId]: _, ...others }) =>
      words.length > 0 ? { ...others, [productId]: { words, at } } : others,
    );
  }

  /** A new product owns what is said to it first, also when the window closed before it stood. It is no idea any more. */
  handOver(productId: string): Promise<void> {
    return this.#change(({ [unsentWhileMaking]: first, ...others }) => {
      if (!first) return others;
      const said = first.words.map(({ text }) => text).join('\n');
      const isIdea = ([id, { words }]: [string, Kept]) =>
        id.startsWith('new') && words.every(({ text }) => said.startsWith(text.trim()));
      const left = Object.entries(others).filter((one) => !isIdea(one));
      const words = [...first.words, ...(others[productId]?.words ?? [])];
      return { ...Object.fromEntries(left), [productId]: { ...first, words } };
    });
  }

  /** The application may end when a new product is on the list and hasn't got its words yet. */
  async handOverLate(
    projects: readonly Pick<ProjectRecord, 'id' | 'productId' | 'createdAt'>[],
  ): Promise<void> {
    const { [unsentWhileMaking]: first } = (await this.#file.read()) ?? {};
    const made = first && projects.find(({ createdAt }) => createdAt > first.at);
    if (made) await this.handOver(productIdOf(made));
  }

  async #change(change: (kept: Record<string, Kept>) => Record<string, Kept>): Promise<void> {
    await this.#file
      .change((kept = {}) => change(kept))
      .catch((error: unknown) => {
        console.warn('[chat] What is typed and not sent lasts only until Tova quits:', error);
      });
  }

  /** What stands in a chat of the product is no longer unsent. */
  async read(talksOf: (productId: string) => Promise<SentTalk[]>): Promise<Record<string, string>> {
    const { [unsentWhileMaking]: unfinished, ...kept } = (await this.#file.read()) ?? {};
    if (unfinished) await this.keep(unsentWhileMaking, []);
    const texts = Object.entries(kept).map(async ([productId, { words, at }]) => {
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
