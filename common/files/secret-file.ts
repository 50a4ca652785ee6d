import { readFile, rm } from 'node:fs/promises';
import { makeQueue } from '../waiting/queue.ts';
import { errorCode, replaceFile } from './replace-file.ts';

/** The operating system's safe for small secrets. */
export interface SecretStore {
  available(): Promise<boolean>;
  encrypt(text: string): Promise<Uint8Array>;
  decrypt(bytes: Uint8Array): Promise<string>;
}

/**
 * A JSON document that only this user's keyring can open. Without a keyring nothing is written: the value then lives
 * in memory until the application quits.
 */
export class SecretFile<T> {
  readonly path: string;
  readonly #secrets: SecretStore;
  readonly #inTurn = makeQueue();
  #inMemory: T | undefined;

  constructor(path: string, secrets: SecretStore) {
    this.path = path;
    this.#secrets = secrets;
  }

  /** `undefined`: nothing stored, or nothing that can be read. */
  read(): Promise<T | undefined> {
    return this.#inTurn(() => this.#load());
  }

  /** `undefined` deletes the file. */
  write(value: T | undefined): Promise<void> {
    return this.#inTurn(() => this.#save(value));
  }

  change(change: (value: T | undefined) => T | undefined): Promise<T | undefined> {
    return this.#inTurn(async () => {
      const value = change(await this.#load());
      await this.#save(value);
      return value;
    });
  }

  async #load(): Promise<T | undefined> {
    if (this.#inMemory !== undefined) return this.#inMemory;
    const bytes = await readFile(this.path).catch((error: unknown) => {
      if (errorCode(error) !== 'ENOENT') console.warn(`[files] ${this.path} can't be read:`, error);
      return undefined;
    });
    if (!bytes) return undefined;
    if (!(await this.#secrets.available())) return parsed<T>(bytes.toString('utf8'));
    const kept = parsed<T>(await this.#secrets.decrypt(bytes).catch(() => ''));
    if (kept !== undefined) return kept;
    // An earlier version may have left plain text; from now on it is kept encrypted.
    const value = parsed<T>(bytes.toString('utf8'));
    if (value !== undefined) {
      await this.#save(value).catch((error: unknown) => {
        console.warn(`[files] ${this.path} is still readable for others:`, error);
      });
    }
    return value;
  }

  async #save(value: T | undefined): Promise<void> {
    if (value !== undefined && (await this.#secrets.available())) {
      await replaceFile(this.path, await this.#secrets.encrypt(JSON.stringify(value)), { mode: 0o600 });
      this.#inMemory = undefined;
      return;
    }
    this.#inMemory = value;
    await rm(this.path, { force: true });
  }
}

function parsed<T>(text: string): T | undefined {
  try {
    return JSON.parse(text) as T;
  } catch {
    return undefined;
  }
}
