import { stat } from 'node:fs/promises';

const changedAt = async (file: string) => (await stat(file).catch(() => undefined))?.ctimeMs ?? 0;

/** In which state the tools of one turn know the project's documents. The person may save them meanwhile. */
export class SeenFiles {
  readonly #since: number;
  readonly #seen = new Map<string, number>();

  constructor(since = Date.now()) {
    this.#since = since;
  }

  async add(file: string): Promise<void> {
    this.#seen.set(file, await changedAt(file));
  }

  /** Whether it was saved in this turn by somebody else, and not read since: no version has it yet. */
  async isUnread(file: string): Promise<boolean> {
    const at = await changedAt(file);
    return at > this.#since && at !== this.#seen.get(file);
  }
}
