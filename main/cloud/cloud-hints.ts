import { join } from 'node:path';
import { StoredFile } from '../../common/stored-file.ts';

/** Which products in the cloud each person no longer wants to hear about. */
export class CloudHintStore {
  readonly #file: StoredFile<Record<string, string[]>>;

  constructor(userData: string) {
    this.#file = new StoredFile(join(userData, 'cloud-hints.json'), { empty: () => ({}), compact: true });
  }

  async get(userId: string): Promise<string[]> {
    return listOf(await this.#file.read(), userId);
  }

  async dismiss(userId: string, values: readonly unknown[]): Promise<string[]> {
    const texts = values.filter((value) => typeof value === 'string');
    const hints = await this.#file.change((all) => ({
      ...all,
      [userId]: [...new Set([...listOf(all, userId), ...texts])],
    }));
    return listOf(hints, userId);
  }
}

const listOf = (hints: Record<string, string[]>, userId: string): string[] =>
  Object.hasOwn(hints, userId) ? (hints[userId] ?? []) : [];
