import { fork, type Serializable } from 'node:child_process';
import { withCompileCache } from './compile-cache.ts';

const heapMb = 1024;

export interface ApartOptions {
  /** 0 for no limit. */
  ms?: number;
  /** What to say when the process ends without an answer. */
  failure?: string;
  env?: NodeJS.ProcessEnv;
}

type Reply<Answer> = { answer: Answer } | { failure: string };

/**
 * A small file can make its reader take all memory or all day, so that runs as a process of its own.
 * `program` is a file that calls `serveParent`.
 */
export function runApart<Job extends (input: never) => Promise<unknown>>(
  program: string,
  input: Parameters<Job>[0] & Serializable,
  signal?: AbortSignal,
  { ms = 60_000, failure = 'reading it takes too much memory or time', env }: ApartOptions = {},
): Promise<Awaited<ReturnType<Job>>> {
  return new Promise((resolve, reject) => {
    const child = fork(program, {
      execArgv: [`--max-old-space-size=${heapMb}`],
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      serialization: 'advanced',
      timeout: ms,
      env: withCompileCache(env),
      killSignal: 'SIGKILL',
      signal,
    });
    child.once('message', (reply: Reply<Awaited<ReturnType<Job>>>) =>
      'failure' in reply ? reject(new Error(reply.failure)) : resolve(reply.answer),
    );
    child.on('error', reject);
    child.once('close', () => reject(new Error(failure)));
    child.send(input);
  });
}

/** The other side: does one job, answers and ends. */
export function serveParent<Input>(job: (input: Input) => Promise<unknown>): void {
  // Nobody waits any more, and native work would keep an orderly end waiting.
  process.once('disconnect', () => process.kill(process.pid, 'SIGKILL'));
  process.once('message', async (input: Input) => {
    const reply: Reply<unknown> = await job(input).then(
      (answer) => ({ answer }),
      (error) => ({ failure: error instanceof Error ? error.message : String(error) }),
    );
    process.send?.(reply, () => process.exit());
  });
}
