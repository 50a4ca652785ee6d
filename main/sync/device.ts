import { randomBytes } from 'node:crypto';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { StoredFile } from '../../common/files/writing/stored-file.ts';
import { asJsonObject } from '../../common/formats/json-shape.ts';
import { runProgram } from '../../common/processes/run-program.ts';
import { cutText } from '../../shared/text/cut-text.ts';

export interface SyncDevice {
  id: string;
  /** The person's own projects are kept in the cloud. Shared ones always are. */
  enabled: boolean;
}

/** This computer, as the cloud tells it from the person's others. */
export class ThisDevice {
  readonly #file: StoredFile<Record<string, unknown>>;
  #known?: SyncDevice;
  #name?: Promise<string>;

  constructor(userData: string) {
    this.#file = new StoredFile(join(userData, 'sync.json'), { empty: () => ({}), parse: asJsonObject });
  }

  async read(): Promise<SyncDevice> {
    if (this.#known) return this.#known;
    const isId = (id: unknown) => typeof id === 'string' && id.length >= 6;
    const { id, enabled } = await this.#file.change((stored) =>
      isId(stored.id) ? stored : { ...stored, id: randomBytes(12).toString('hex') },
    );
    this.#known ??= { id: String(id), enabled: enabled !== false };
    return this.#known;
  }

  async setEnabled(enabled: boolean): Promise<void> {
    const device = { ...(await this.read()), enabled };
    await this.#file.write(device);
    this.#known = device;
  }

  name(): Promise<string> {
    this.#name ??= computerName().then((name) => cutText(name || hostname().replace(/\.local$/, ''), 80));
    return this.#name;
  }
}

/** What a Mac is called in its settings. */
async function computerName(): Promise<string | undefined> {
  if (process.platform !== 'darwin') return undefined;
  const asked = runProgram('/usr/sbin/scutil', ['--get', 'ComputerName'], { timeoutMs: 2_000 });
  const answer = await asked.catch(() => undefined);
  return answer?.code === 0 ? answer.output.trim() : undefined;
}
