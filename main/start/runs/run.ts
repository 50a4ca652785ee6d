import type { Services } from '../services.ts';
import type { RunPage } from './run-page.ts';

/** What a scripted run works with. */
export interface Run {
  page: RunPage;
  rooms: ReturnType<typeof roomsOf>;
  env: NodeJS.ProcessEnv;
  /** A step that did not come about ends its line with `false`. */
  log(...parts: unknown[]): void;
}

export const roomsOf = ({ account, products, registry, previews, agent, publishing }: Services) => ({
  ...{ ...account, ...products, registry, previews },
  hub: agent.hub,
  publishing: publishing.parts,
});
