import { resolve } from 'node:path';
import type { ToolSet } from 'ai';
import { listOf } from '../../../common/formats/json-shape.ts';
import { fieldOf } from '../../../shared/as-object.ts';
import { wrapTools } from './wrap-tools.ts';

export type LockScope = { kind: 'free' | 'global' } | { kind: 'paths'; paths: string[] };

const freeTools = new Set([
  'list_files',
  'search_files',
  'read_preview_logs',
  'web_search',
  'fetch_url',
  'release_status',
]);
const onePathTools = new Set(['read_file', 'write_file', 'edit_file', 'delete_file', 'show_image']);

function namedPaths(name: string, input: unknown): unknown[] {
  if (name === 'read_files') return listOf(fieldOf(input, 'paths'));
  if (name === 'write_files') return listOf(fieldOf(input, 'files')).map((file) => fieldOf(file, 'path'));
  return onePathTools.has(name) ? [fieldOf(input, 'path')] : [];
}

/** What of the project a call may touch. */
function toolLockScope(name: string, input: unknown): LockScope {
  if (freeTools.has(name)) return { kind: 'free' };
  const paths = namedPaths(name, input).flatMap((path) => (typeof path === 'string' && path ? [path] : []));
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
