import { mkdirSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { errorCode, replaceFile } from '../../common/replace-file.ts';

/** One record of the cloud, held in memory and kept as a JSON file that is replaced whole. */
export class Kept<T extends object> {
  readonly value: T;
  readonly #path: string;
  #changed = false;
  #writing: Promise<void> | null = null;

  constructor(folder: string, name: string, empty: T) {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    this.#path = join(folder, `${name}.json`);
    this.value = { ...empty, ...readJson(this.#path) };
  }

  change<R>(edit: (value: T) => R): R {
    this.#changed = true;
    return edit(this.value);
  }

  /** Resolves when everything changed so far is on disk. */
  async saved(): Promise<void> {
    while (this.#changed || this.#writing) {
      this.#writing ??= this.#write().finally(() => {
        this.#writing = null;
      });
      await this.#writing;
    }
  }

  async #write() {
    this.#changed = false;
    try {
      await replaceFile(this.#path, JSON.stringify(this.value), { mode: 0o600 });
    } catch (error) {
      this.#changed = true;
      throw error;
    }
  }
}

/** A damaged file is set aside, so that what can be saved of it still can. */
function readJson(path: string): object | null {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return null;
    throw error;
  }
  try {
    return JSON.parse(text);
  } catch {
    renameSync(path, `${path}.damaged-${Date.now()}`);
    return null;
  }
}
