import type { Services } from '../services.ts';
import type { RunPage } from './run-page.ts';

/** What a scripted run works with. */
export interface Run {
  page: RunPage;
  rooms: Services['rooms'];
  env: NodeJS.ProcessEnv;
  /** A step that did not come about ends its line with `false`. */
  log(...parts: unknown[]): void;
}
