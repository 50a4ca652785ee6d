import { join } from 'node:path';
import { StoredFile } from '../../../common/files/writing/stored-file.ts';
import { asJsonObject, textsOf } from '../../../common/formats/json-shape.ts';

/** Which products in the cloud each person no longer wants to hear about. */
export class CloudHintStore {
  readonly #file: StoredFile<Record<string, string[]>>;

  constructor(userData: string) {
    this.#file = new StoredFile(join(userData, 'cloud-hints.json'), {
      empty: () => ({}),
      parse: asHints,
      compact: true,
    });
  }

  async get(userId: string): Promise<string[]> {
    return listOf(await this.#file.read(), userId);
  }

  async dismiss(userId: string, values: readonly unknown[]): Promise<string[]> {
    const hints = await this.#file.change((all) => ({
      ...all,
      [userId]: [...new Set([...listOf(all, userId), ...textsOf(values)])],
    }));
    return listOf(hints, userId);
  }
}

const asHints = (value: unknown) =>
  Object.fromEntries(Object.entries(asJsonObject(value)).map(([userId, list]) => [userId, textsOf(list)]));

const listOf = (hints: Record<string, string[]>, userId: string): string[] =>
  Object.hasOwn(hints, userId) ? (hints[userId] ?? []) : [];
