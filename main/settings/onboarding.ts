import { join } from 'node:path';
import { pathExists } from '../../common/files/walk-files.ts';
import { StoredFile } from '../../common/files/writing/stored-file.ts';
import { asJsonObject } from '../../common/formats/json-shape.ts';
import type { OnboardingFlags } from '../../shared/bridge/areas/app.ts';

const nothingSeen = (): OnboardingFlags => ({ welcomed: false, hints: {} });
const tourSeen: OnboardingFlags = { welcomed: true, hints: { tools: true, preview: true, rollback: true } };

/** Which of the welcome and the one-time hints a person has seen, across projects and restarts. */
export class OnboardingStore {
  readonly #path: string;
  readonly #file: StoredFile<OnboardingFlags>;
  /** `VELMORA_ONBOARDING` applies once, before anything is read. */
  #pending: string | undefined;

  constructor(userData: string, pending = process.env.VELMORA_ONBOARDING) {
    this.#pending = pending;
    this.#path = join(userData, 'onboarding.json');
    this.#file = new StoredFile(this.#path, {
      empty: nothingSeen,
      parse: asFlags,
    });
  }

  async get(): Promise<OnboardingFlags> {
    await this.#applyPending();
    return this.#file.read();
  }

  /** Who has products is no stranger, even where nothing is noted yet, as on a computer that was set up anew. */
  async getForOwner(): Promise<OnboardingFlags> {
    const flags = await this.get();
    return (await pathExists(this.#path)) ? flags : this.set({ welcomed: true });
  }

  async set(patch: Partial<OnboardingFlags>): Promise<OnboardingFlags> {
    await this.#applyPending();
    return this.#merge(patch);
  }

  async reset(): Promise<OnboardingFlags> {
    this.#pending = undefined;
    await this.#file.write(nothingSeen());
    return nothingSeen();
  }

  async #applyPending(): Promise<void> {
    const pending = this.#pending;
    this.#pending = undefined;
    if (pending === 'skip') await this.#merge(tourSeen);
    if (pending === 'reset') await this.reset();
  }

  #merge(patch: Partial<OnboardingFlags>): Promise<OnboardingFlags> {
    return this.#file.change((now) => ({ ...now, ...patch, hints: { ...now.hints, ...patch.hints } }));
  }
}

function asFlags(value: unknown): OnboardingFlags {
  const { welcomed, hints = {} } = asJsonObject(value);
  const seen = Object.entries(asJsonObject(hints)).map(([name, shown]) => [name, shown === true]);
  return { welcomed: welcomed === true, hints: Object.fromEntries(seen) };
}
