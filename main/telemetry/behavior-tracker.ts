import { randomUUID } from 'node:crypto';
import { rmSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFileNow } from '../../common/files/writing/replace-file.ts';
import { StoredFile } from '../../common/files/writing/stored-file.ts';
import { asJsonObject, listOf } from '../../common/formats/json-shape.ts';
import { parseJson } from '../../common/formats/json-text.ts';
import { platformName } from '../../common/platform.ts';
import { every } from '../../common/waiting/sleep.ts';
import type { Locale } from '../../shared/messages/languages.ts';
import type { EventProps } from '../operations/tracked.ts';
import { currentLocale } from '../settings/language.ts';
import { type PlainProps, sanitizeEventProps } from './event-props.ts';

const usageEventLimits = {
  name: /^[a-z][a-z0-9_.]{1,47}$/,
  /** Older events are dropped for newer ones. */
  queue: 500,
  batch: 100,
  /** This many are sent without waiting for the timer. */
  full: 50,
  flushMs: 30_000,
};

export interface UsageEvent {
  name: string;
  at: string;
  props?: PlainProps;
}

export interface BehaviorBatch {
  device: string;
  app_version: string;
  platform: string;
  locale: Locale;
  events: UsageEvent[];
}

interface BehaviorSettings {
  /** A random name for this installation, never the person's. */
  device: string;
  enabled: boolean;
}

export interface BehaviorTrackerOptions {
  userData: string;
  version: string;
  /** True when the events are done with; false sends them again later. Never fails. */
  send(batch: BehaviorBatch): Promise<boolean>;
}

/** Counts what is used, without saying by whom. The person can switch it off. */
export class BehaviorTracker {
  readonly #version: string;
  readonly #send: BehaviorTrackerOptions['send'];
  readonly #file: StoredFile<BehaviorSettings>;
  readonly #queuePath: string;
  readonly #freshDevice = randomUUID();
  #queue: UsageEvent[] = [];
  #loading: Promise<BehaviorSettings> | undefined;
  #settings: BehaviorSettings | undefined;
  #flushing: Promise<void> | undefined;
  #quitting = false;

  constructor({ userData, version, send }: BehaviorTrackerOptions) {
    this.#version = version;
    this.#send = send;
    this.#queuePath = join(userData, 'behavior-queue.json');
    this.#file = new StoredFile(join(userData, 'behavior.json'), {
      empty: () => ({ device: this.#freshDevice, enabled: true }),
      parse: (value) => {
        const { device, enabled } = asJsonObject(value);
        const known = typeof device === 'string' && /^[a-zA-Z0-9-]{8,64}$/.test(device);
        return { device: known ? device : this.#freshDevice, enabled: enabled !== false };
      },
      compact: true,
    });
  }

  load(): Promise<BehaviorSettings> {
    this.#loading ??= this.#load();
    return this.#loading;
  }

  async #load(): Promise<BehaviorSettings> {
    const settings = await this.#file.read().catch(() => ({ device: this.#freshDevice, enabled: true }));
    if (settings.device === this.#freshDevice) await this.#save(settings);
    const left = await readFile(this.#queuePath, 'utf8').catch(() => '[]');
    if (settings.enabled) this.#queue = newest(restoredEvents(left));
    await rm(this.#queuePath, { force: true }).catch(() => {});
    this.#settings = settings;
    return settings;
  }

  async enabled(): Promise<boolean> {
    return (await this.load()).enabled;
  }

  async setEnabled(on: boolean): Promise<boolean> {
    const settings = await this.load();
    settings.enabled = on;
    if (!on) this.#queue = [];
    await this.#save(settings);
    return on;
  }

  async #save(settings: BehaviorSettings): Promise<void> {
    await this.#file.write(settings).catch((error: unknown) => {
      console.warn("[telemetry] The choice about usage events couldn't be stored:", error);
    });
  }

  start(): void {
    every(usageEventLimits.flushMs, () => void this.flush());
  }

  track(name: string, props?: EventProps): void {
    if (!usageEventLimits.name.test(name)) return;
    const at = new Date().toISOString();
    void this.load().then(({ enabled }) => {
      if (!enabled) return;
      const event: UsageEvent = { name, at, ...(props && { props: sanitizeEventProps(props) }) };
      this.#queue = newest([...this.#queue, event]);
      if (this.#queue.length >= usageEventLimits.full) void this.flush();
    });
  }

  /** Whoever asks while events are being sent waits for that delivery. */
  flush(): Promise<void> {
    this.#flushing ??= this.#deliver().finally(() => {
      this.#flushing = undefined;
    });
    return this.#flushing;
  }

  /** Also sends what came too late for a delivery that is under way. */
  async flushAll(): Promise<void> {
    await this.#flushing;
    await this.flush();
  }

  async #deliver(): Promise<void> {
    const settings = await this.load();
    while (settings.enabled && this.#queue.length > 0) {
      const events = this.#queue.slice(0, usageEventLimits.batch);
      const taken = await this.#send({
        device: settings.device,
        app_version: this.#version,
        platform: platformName,
        locale: currentLocale(),
        events,
      });
      if (!taken) return;
      const sent = new Set(events);
      this.#queue = this.#queue.filter((event) => !sent.has(event));
      if (this.#quitting) this.persistSync();
    }
  }

  pending(): number {
    return this.#queue.length;
  }

  /** At quit: what isn't delivered any more goes at the next start, and what still is doesn't go twice. */
  persistSync(): void {
    this.#quitting = true;
    if (!this.#settings?.enabled) return;
    try {
      if (this.#queue.length === 0) rmSync(this.#queuePath, { force: true });
      else replaceFileNow(this.#queuePath, JSON.stringify(this.#queue));
    } catch (error) {
      console.warn("[telemetry] The usage events couldn't be kept:", error);
    }
  }
}

const newest = (events: UsageEvent[]) => events.slice(-usageEventLimits.queue);

const restoredEvents = (text: string): UsageEvent[] => listOf(parseJson(text)).filter(isUsageEvent);

function isUsageEvent(value: unknown): value is UsageEvent {
  const { name, at } = (value ?? {}) as Partial<UsageEvent>;
  return typeof name === 'string' && usageEventLimits.name.test(name) && typeof at === 'string';
}
