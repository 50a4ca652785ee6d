import { Worker } from 'node:worker_threads';
import type { JobAnswer, JobArguments, JobName, JobOrder, JobResult } from './jobs.ts';

interface Waiting {
  resolve(value: unknown): void;
  reject(error: unknown): void;
}

/**
 * Git reads and writes files without a pause, which would freeze the main process. So it works in a thread that
 * starts with the first job, and anew after a crash.
 */
export class GitThread {
  readonly #waiting = new Map<number, Waiting>();
  #worker?: Worker;
  #lastId = 0;

  async run<Name extends JobName>(name: Name, ...args: JobArguments<Name>): Promise<JobResult<Name>> {
    this.#worker ??= this.#start();
    const worker = this.#worker;
    const order: JobOrder = { id: ++this.#lastId, name, args };
    worker.postMessage(order);
    worker.ref();
    const value = await new Promise((resolve, reject) => this.#waiting.set(order.id, { resolve, reject }));
    return value as JobResult<Name>;
  }

  /** Also lets go of every file it holds open. Work in progress fails. */
  async stop(): Promise<void> {
    await this.#worker?.terminate();
  }

  #start(): Worker {
    const worker = new Worker(new URL('./worker.ts', import.meta.url), { name: 'git' });
    worker.on('message', (answer: JobAnswer) => this.#settle(answer));
    worker.once('error', (error) => this.#end(worker, error));
    worker.once('exit', () => this.#end(worker, new Error('The git thread has ended')));
    return worker;
  }

  #settle(answer: JobAnswer): void {
    const waiting = this.#waiting.get(answer.id);
    this.#waiting.delete(answer.id);
    // An idle thread does not keep the process alive.
    if (this.#waiting.size === 0) this.#worker?.unref();
    if ('error' in answer) waiting?.reject(answer.error);
    else waiting?.resolve(answer.value);
  }

  #end(worker: Worker, error: unknown): void {
    if (this.#worker !== worker) return;
    this.#worker = undefined;
    for (const waiting of this.#waiting.values()) waiting.reject(error);
    this.#waiting.clear();
  }
}
