import type { SecretFile } from '../../../common/secret-file.ts';
import { asObject } from '../../../shared/as-object.ts';

const typingPauseMs = 500;

/**
 * What the person has typed and not sent, by product. It is held here because a page can be lost, and
 * written as a secret because keys are typed into the chat too.
 */
export class UnsentTexts {
  readonly #file: SecretFile<unknown>;
  #texts?: Promise<Map<string, string>>;
  #writing?: NodeJS.Timeout;

  constructor(file: SecretFile<unknown>) {
    this.#file = file;
  }

  async all(): Promise<Record<string, string>> {
    return Object.fromEntries(await this.#held());
  }

  async keep(productId: string, text: string): Promise<void> {
    const texts = await this.#held();
    if (text === (texts.get(productId) ?? '')) return;
    if (text) texts.set(productId, text);
    else texts.delete(productId);
    clearTimeout(this.#writing);
    this.#writing = setTimeout(() => this.#write(texts), typingPauseMs);
  }

  #held(): Promise<Map<string, string>> {
    this.#texts ??= this.#file.read().then((stored) => {
      const entries = Object.entries(asObject(stored) ?? {});
      return new Map(entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
    });
    return this.#texts;
  }

  #write(texts: Map<string, string>): void {
    this.#file
      .write(texts.size > 0 ? Object.fromEntries(texts) : undefined)
      .catch((error: unknown) => console.warn('[chat] Unsent texts are kept only until the quit:', error));
  }
}
