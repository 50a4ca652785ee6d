/** A thread of its own: tells its parent whether a file holds keys, and ends. */
import { parentPort, workerData } from 'node:worker_threads';
import { findsKeys } from './holds-keys.ts';

parentPort?.postMessage(await findsKeys(workerData));
