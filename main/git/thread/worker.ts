import { parentPort } from 'node:worker_threads';
import { type JobAnswer, type JobOrder, jobs } from './jobs.ts';

const answer = (message: JobAnswer) => parentPort?.postMessage(message);

parentPort?.on('message', async ({ id, name, args }: JobOrder) => {
  try {
    // The asking side has checked the arguments against the job.
    const job = jobs[name] as (...args: unknown[]) => unknown;
    answer({ id, value: await job(...args) });
  } catch (error) {
    answer({ id, error });
  }
});
