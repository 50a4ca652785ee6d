import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { parentPort } from 'node:worker_threads';
import { type JobAnswer, type JobOrder, jobs } from './jobs.ts';

const answer = (message: JobAnswer) => parentPort?.postMessage(message);

// An opened repository keeps its memory until its small handle is collected, and this thread makes too little garbage
// for that to happen by itself: it would grow by a third of a megabyte with every turn.
setFlagsFromString('--expose-gc');
const collectAfterWork = setTimeout(runInNewContext('gc'), 1_000).unref();
setFlagsFromString('--no-expose-gc'); // compiled code is only reused under the flags it was made with

parentPort?.on('message', async ({ id, name, args }: JobOrder) => {
  try {
    // The asking side has checked the arguments against the job.
    const job = jobs[name] as (...args: unknown[]) => unknown;
    answer({ id, value: await job(...args) });
  } catch (error) {
    answer({ id, error });
  }
  collectAfterWork.refresh();
});
