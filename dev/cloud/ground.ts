import type { Shape } from './http/shape.ts';
import type { Kept } from './kept.ts';
import type { ModelSource } from './model/upstream.ts';
import type { Mailbox } from './services/mailbox.ts';
import type { CloudSettings } from './settings.ts';

/** What the cloud has before any of its areas: its place, time, settings, records and mail. */
export interface CloudGround {
  /** Without a last slash. It holds the secret of this start: never log or keep it. */
  address: string;
  folder: string;
  /** Where the packages of the sites that it builds are kept. */
  packageStore: string;
  settings: CloudSettings;
  /** The time in milliseconds, which tests can move forward. */
  now(): number;
  log(line: string): void;
  /** A record that is read back at the next start, if it still has its shape. */
  keep<T extends object>(name: string, empty: T, shape: Shape): Kept<T>;
  /** Resolves when all records are on disk. What a request changes is saved without asking. */
  saved(): Promise<unknown>;
  /** For what an area has started and must end with the cloud. */
  onClose(end: () => Promise<unknown>): void;
  mailbox: Mailbox;
  /** The real model behind the route; without one the scripted model answers. */
  model: ModelSource | null;
}
