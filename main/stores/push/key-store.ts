import { join } from 'node:path';
import { SecretFile, type SecretStore } from '../../../common/files/writing/secret-file.ts';
import type { PushKey } from '../../../shared/records/publishing/push-key.ts';
import type { PushKeyMaterial } from '../../cloud/endpoints/stores.ts';

export type StoredPushKey = PushKeyMaterial & Omit<PushKey, 'backend'> & Partial<Pick<PushKey, 'backend'>>;

interface PushKeyFile {
  /** By project. */
  keys: Record<string, StoredPushKey | undefined>;
  lastTeamId?: string;
}

export const keyFileName = (keyId: string): string => `AuthKey_${keyId}.p8`;

const whole = (file: Partial<PushKeyFile> | undefined): PushKeyFile => ({ ...file, keys: file?.keys ?? {} });

/** The key can still reach the cloud and a backend, and the next change writes it. */
const goOnUnsaved = (error: unknown) => console.warn('[push] The keys are not saved:', error);

/** One push key for each project. Apple hands a key out once, so a file that can't be read is never written over. */
export class PushKeyStore {
  readonly #file: SecretFile<Partial<PushKeyFile>>;

  constructor(userData: string, secrets: SecretStore) {
    this.#file = new SecretFile(join(userData, 'ios-push-keys.bin'), secrets);
  }

  /** There is no keyring, or the disk has refused: what was changed lasts until the application quits. */
  get unsaved(): boolean {
    return this.#file.unsaved;
  }

  async load(): Promise<PushKeyFile> {
    return whole(await this.#file.read());
  }

  async keyOf(projectId: string): Promise<StoredPushKey | undefined> {
    return (await this.load()).keys[projectId];
  }

  /** Whichever project has it. */
  async privateTextOf(keyId: string): Promise<string | undefined> {
    return Object.values((await this.load()).keys).find((key) => key?.keyId === keyId)?.p8;
  }

  savePushKey(projectId: string, { keyId, teamId, p8 }: PushKeyMaterial, fileName = keyFileName(keyId)) {
    return this.#change((file) => {
      file.keys[projectId] = { keyId, teamId, fileName, p8: `${p8.trim()}\n`, check: null, checkedAt: null };
      file.lastTeamId = teamId;
    }).catch(goOnUnsaved);
  }

  /** Notes what was found out about a key. False when the project has another one by now, or none. */
  async note(projectId: string, about: PushKeyMaterial, fields: Partial<StoredPushKey>): Promise<boolean> {
    let isSame = false;
    await this.#change(({ keys }) => {
      const key = keys[projectId];
      if (key?.keyId !== about.keyId || key.teamId !== about.teamId || key.p8 !== about.p8) return;
      keys[projectId] = { ...key, ...fields };
      isSame = true;
    }).catch(goOnUnsaved);
    return isSame;
  }

  remove(projectId: string): Promise<void> {
    return this.#change(({ keys }) => void delete keys[projectId]);
  }

  async #change(edit: (file: PushKeyFile) => void): Promise<void> {
    await this.#file.change((before) => {
      const file = whole(before);
      edit(file);
      return file;
    });
  }
}
