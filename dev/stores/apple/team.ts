import { generateKeyPairSync, randomInt } from 'node:crypto';
import { Kept } from '../../cloud/kept.ts';

/** Everybody who signs in at the stand-in is this person. */
export const team = {
  id: 'STANDIN001',
  name: 'Stand-in Team',
  issuerId: '00000000-0000-4000-8000-000000000001',
  user: { firstName: 'Sam', lastName: 'Sample', emailAddress: 'sam@stand-in.invalid' },
};

export interface TeamKey {
  id: string;
  name: string;
  /** For App Store Connect's interface, or for the push service. */
  use: 'api' | 'push';
  /** There once the key was downloaded. The private half is never kept. */
  publicKey?: string;
}

const idSigns = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789';

/** The private half is the text of a `.p8` file. */
export const makeP8Pair = () =>
  generateKeyPairSync('ec', {
    namedCurve: 'P-256',
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  });

export class TeamKeys {
  readonly #kept: Kept<{ keys: TeamKey[] }>;

  constructor(folder: string) {
    const key = { id: 'string', name: 'string', use: 'string', 'publicKey?': 'string' } as const;
    this.#kept = new Kept(folder, 'stand-in-apple-keys', { keys: [] }, { keys: [key] });
  }

  list(use: TeamKey['use']): TeamKey[] {
    return this.#kept.value.keys.filter((key) => key.use === use);
  }

  async add(use: TeamKey['use'], name: string): Promise<TeamKey> {
    const id = Array.from({ length: 10 }, () => idSigns[randomInt(idSigns.length)]).join('');
    this.#kept.change(({ keys }) => keys.push({ id, name, use }));
    await this.#kept.saved();
    return { id, name, use };
  }

  /** The text of the `.p8` file, once only. */
  async handOut(id: string): Promise<string | undefined> {
    const key = this.#kept.value.keys.find((one) => one.id === id);
    if (!key || key.publicKey) return undefined;
    const { publicKey, privateKey } = makeP8Pair();
    this.#kept.change(() => Object.assign(key, { publicKey }));
    await this.#kept.saved();
    return privateKey;
  }
}
