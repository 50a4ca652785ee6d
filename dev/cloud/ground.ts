import type { Kept } from './kept.ts';
import type { Mailbox } from './mailbox.ts';
import type { ModelSource } from './model/upstream.ts';
import type { CloudSettings } from './settings.ts';

/** What the cloud has before any of its areas: its place, time, settings, records and mail. */
export interface CloudGround {
  /** Without a last slash. */
  address: string;
  folder: string;
  settings: CloudSettings;
  /** The time in milliseconds, which tests can move forward. */
  now(): number;
  log(line: string): void;
  /** A record that is read back at the next start. */
  keep<T extends object>(name: string, empty: T): Kept<T>;
  mailbox: Mailbox;
  /** The real model behind the route; without one the scripted model answers. */
  model: ModelSource | null;
}
