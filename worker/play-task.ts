// The thread of one release task. `runPlayTask` starts it and ends it.
import { parentPort, workerData } from 'node:worker_threads';
import { messageOf } from '../main/operations/errors.ts';
import { loadStorePack } from '../main/stores/pack/store-pack.ts';
import { askAndWait, type WorkerInput, type WorkerMessage } from './protocol.ts';
import { type PageOperations, runJxaScript } from './run-jxa-script.ts';

const { input, packCode, ...channel }: WorkerInput = workerData;
const post = (message: WorkerMessage) => parentPort?.postMessage(message);
const neverWoken = new Int32Array(new SharedArrayBuffer(4));

const page: PageOperations = {
  js: (arg) => askAndWait(channel, () => post({ op: 'js', arg })),
  goto: (arg) => void askAndWait(channel, () => post({ op: 'goto', arg })),
  sleep: (ms) => void Atomics.wait(neverWoken, 0, 0, ms || 0),
  step: (arg) => post({ op: 'step', arg }),
};

const scripts = loadStorePack(packCode);
scripts.setJxaExecutor((script) => runJxaScript(script, page, scripts.JXA_PROGRESS));
try {
  const run = input.kind === 'setup' ? scripts.runSetup : scripts.runReleaseAction;
  post({ op: 'done', evidence: await run(input.task, input.developerId, 0, page.step) });
} catch (error) {
  post({ op: 'error', arg: messageOf(error) });
}
