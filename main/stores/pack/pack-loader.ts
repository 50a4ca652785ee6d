import { messageOf } from '../../operations/errors.ts';
import { loadStorePack, StorePackError, type StoreScripts, verifyStorePack } from './store-pack.ts';

const freshMs = 3_600_000;

export interface PackLoader {
  getStorePack(): Promise<StoreScripts>;
  /** The checked text of those same scripts, for a worker. */
  getStorePackCode(): Promise<string>;
}

/** Nothing is kept on disk: each run of the application fetches anew, and takes any version from 0 on. */
export function initStorePack(
  cloud: { storePack(): Promise<unknown> },
  key: string | undefined,
  now = Date.now,
): PackLoader {
  let entry: { code: string; scripts: StoreScripts; at: number } | undefined;
  let lowestVersion = 0;

  async function current() {
    if (entry && now() - entry.at < freshMs) return entry;
    let answer: unknown;
    try {
      answer = await cloud.storePack();
    } catch (error) {
      if (entry) return entry;
      throw new StorePackError('pack.unreachable', { message: messageOf(error) });
    }
    const { v, code } = verifyStorePack(answer, key);
    if (v < lowestVersion) throw new StorePackError('pack.older');
    lowestVersion = v;
    entry = { code, scripts: loadStorePack(code), at: now() };
    return entry;
  }

  return {
    getStorePack: async () => (await current()).scripts,
    getStorePackCode: async () => (await current()).code,
  };
}
