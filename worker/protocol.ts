// Release scripts are synchronous: their thread posts a command and blocks until its answer lies in shared memory.

const playTaskDataBytes = 4 * 1024 * 1024;
export const answerWaitMs = 120_000;

export interface PlayTaskInput {
  kind: string;
  /** As the cloud sent it. */
  task: object;
  developerId: string;
}

export interface Channel {
  /** Two words: whether the answer is there, and its length in bytes. */
  ctrl: SharedArrayBuffer;
  data: SharedArrayBuffer;
}

export interface WorkerInput extends Channel {
  input: PlayTaskInput;
  packCode: string;
}

/** Only `js` and `goto` are answered. */
export type WorkerMessage =
  | { op: 'js' | 'goto'; arg: string }
  | { op: 'step'; arg: string }
  | { op: 'error'; arg: string }
  | { op: 'done'; evidence: unknown };

const [stateWord, lengthWord] = [0, 1];
const [waiting, answered] = [0, 1];

export const makeChannel = (): Channel => ({
  ctrl: new SharedArrayBuffer(8),
  data: new SharedArrayBuffer(playTaskDataBytes),
});

/** What doesn't fit is cut off. */
export function writeAnswer({ ctrl, data }: Channel, text: string): void {
  const words = new Int32Array(ctrl);
  Atomics.store(words, lengthWord, Buffer.from(text).copy(new Uint8Array(data)));
  Atomics.store(words, stateWord, answered);
  Atomics.notify(words, stateWord);
}

/** Blocks the thread. */
export function askAndWait({ ctrl, data }: Channel, ask: () => void): string {
  const words = new Int32Array(ctrl);
  const end = performance.now() + answerWaitMs;
  Atomics.store(words, stateWord, waiting);
  ask();
  // The wake-up of the last answer may come only now, when that answer was read without waiting.
  while (Atomics.load(words, stateWord) === waiting) {
    if (Atomics.wait(words, stateWord, waiting, end - performance.now()) === 'timed-out') return 'wait';
  }
  return Buffer.from(data, 0, Atomics.load(words, lengthWord)).toString();
}
