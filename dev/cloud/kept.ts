import { mkdirSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { errorCode, replaceFile } from '../../common/files/writing/replace-file.ts';
import { parseObject } from '../../common/formats/json-text.ts';
import { fits, type Shape } from './http/shape.ts';

/** One record of the cloud, held in memory and kept as a JSON file that is replaced whole. */
export class Kept<T extends object> {
  readonly value: T;
  readonly #path: string;
  #changed = false;
  #writing: Promise<void> | null = null;

  constructor(folder: string, name: string, empty: T, shape: Shape) {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    this.#path = join(folder, `${name}.json`);
    this.value = readRecord(this.#path, empty, shape);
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
      await replaceFile(this.#path, JSON.stringify(this.value, withoutPushKeys), { mode: 0o600 });
    } catch (error) {
      this.#changed = true;
      throw error;
    }
  }
}

/** Like every key of a store, a push key among an app's variables reaches no file: it lasts until the next start. */
const withoutPushKeys = (name: string, value: unknown) => (name.endsWith('APNS_KEY_P8') ? undefined : value);

/** A damaged file is set aside, so that what can be saved of it still can. */
function readRecord<T extends object>(path: string, empty: T, shape: Shape): T {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return empty;
    throw error;
  }
  const stored = parseObject(text);
  const record = { ...empty, ...stored };
  if (stored && fits(record, shape)) return record;
  renameSync(path, `${path}.damaged-${Date.now()}`);
  return empty;
}
