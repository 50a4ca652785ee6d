import { resolve } from 'node:path';
import type { ToolSet } from 'ai';
import { agentTool } from '../../../shared/agent-tools.ts';
import { touchedFiles } from './touched-files.ts';
import { wrapTools } from './wrap-tools.ts';

export type LockScope = { kind: 'free' | 'global' } | { kind: 'paths'; paths: string[] };

/** What of the project a call may touch. */
function toolLockScope(name: string, input: unknown): LockScope {
  if (agentTool(name)?.touches === 'nothing') return { kind: 'free' };
  const paths = touchedFiles(name, input);
  return paths.length > 0 ? { kind: 'paths', paths } : { kind: 'global' };
}

/** Lets calls overlap unless they touch the same file; a call that may touch anything runs alone. */
export class ToolScheduler {
  readonly #root: string;
  /** The end of the last call on each path. */
  readonly #tails = new Map<string, Promise<unknown>>();
  readonly #inflight = new Set<Promise<unknown>>();
  #barrier: Promise<unknown> = Promise.resolve();

  constructor(root = '/') {
    this.#root = root;
  }

  run<T>(name: string, input: unknown, work: () => T | PromiseLike<T>): Promise<T> {
    const scope = toolLockScope(name, input);
    const keys = scope.kind === 'paths' ? scope.paths.map((path) => resolve(this.#root, path)) : [];
    const earlier = scope.kind === 'global' ? [...this.#inflight] : keys.map((key) => this.#tails.get(key));
    const result = Promise.all([this.#barrier, ...earlier]).then(work);

    const forget = () => this.#inflight.delete(over);
    const over: Promise<unknown> = result.then(forget, forget);
    this.#inflight.add(over);
    if (scope.kind === 'global') this.#barrier = over;
    for (const key of keys) this.#tails.set(key, over);
    return result;
  }
}

export function scheduleTools(tools: ToolSet, root?: string): ToolSet {
  const scheduler = new ToolScheduler(root);
  return wrapTools(tools, ({ name, input, signal, run }) =>
    scheduler.run(name, input, () => {
      // What was still waiting when the turn was stopped must not happen any more.
      signal?.throwIfAborted();
      return run();
    }),
  );
}
