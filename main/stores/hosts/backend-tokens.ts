import { join } from 'node:path';
import { SecretFile, type SecretStore } from '../../../common/files/writing/secret-file.ts';
import type { HostingProvider } from '../../../shared/records/publishing/push-key.ts';

type Tokens = Partial<Record<HostingProvider, string>>;

/** The tokens of the person's accounts at their hosts. */
export class BackendTokenStore {
  readonly #file: SecretFile<Tokens>;

  constructor(userData: string, secrets: SecretStore) {
    this.#file = new SecretFile(join(userData, 'backend-tokens.bin'), secrets);
  }

  async load(): Promise<Tokens> {
    return (await this.#file.read()) ?? {};
  }

  async set(provider: HostingProvider, token: string | null): Promise<void> {
    await this.#file.change((tokens) => ({ ...tokens, [provider]: token ?? undefined }));
  }
}
