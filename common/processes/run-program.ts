import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { stripVTControlCharacters } from 'node:util';
import { after, afterAwake } from '../waiting/sleep.ts';

export interface ProgramOptions {
  cwd?: string;
  env?: NodeJS.ProcessEnv;
  /** After that the whole process group is ended. */
  timeoutMs?: number;
  signal?: AbortSignal;
  /** How long the group may take to leave before it is forced. */
  graceMs?: number;
  /** Called for each line of either output, without colour codes. */
  onLine?(line: string): void;
  /** How many characters of the output are kept, counted from its end. */
  keep?: number;
  /** Nothing that it has started outlives it. On Windows that may stay. */
  endsAll?: boolean;
  /** On Windows: the arguments are quoted already. */
  verbatim?: boolean;
}

export interface ProgramResult {
  /** null when it was ended: it may answer that with 0, though it hasn't done its work. */
  code: number | null;
  /** Why it was ended by us, if it was. */
  ended?: 'timeout' | 'aborted' | 'stopped';
  /** The end of what it printed, both outputs merged. */
  output: string;
}

export interface RunningProgram {
  readonly pid: number | undefined;
  /** Rejects only when the program can't be started. */
  readonly done: Promise<ProgramResult>;
  /** Ends the program with all it has started; settles when it is gone. */
  stop(): Promise<ProgramResult>;
}

const lineChars = 1_000_000;

/** The groups that end with us: nobody else would know of them. */
const running = new Map<number, () => Promise<unknown>>();
process.on('exit', () => {
  if (process.platform !== 'win32') for (const pid of running.keys()) killGroup(pid, 'SIGTERM');
  // With us Windows ends what we have started, also a `taskkill` at work, but not what that has started.
  else if (running.size > 0) spawnSync('taskkill', treesOf(...running.keys()), quietly);
});

/** Ends all that still runs; settles when it is gone. */
export const stopPrograms = () => Promise.all([...running.values()].map((stop) => stop()));

/** Runs a program without a shell and without input, in a process group of its own. */
export function startProgram(
  command: string,
  args: readonly string[],
  options: ProgramOptions = {},
): RunningProgram {
  const { cwd, env, timeoutMs, signal, graceMs = 2_000, onLine, keep = 64_000 } = options;
  const child = spawn(command, args, {
    cwd,
    env,
    stdio: ['ignore', 'pipe', 'pipe'],
    detached: process.platform !== 'win32',
    windowsHide: true,
    windowsVerbatimArguments: options.verbatim,
  });
  let ended: ProgramResult['ended'];
  let isGone = false;
  let output = '';
  const end = (reason: NonNullable<ProgramResult['ended']>) => {
    if (isGone) return;
    ended ??= reason;
    endGroup(child, graceMs);
  };
  const take = (line: string) => {
    output = roughEnd(`${output}${line}\n`, keep);
    onLine?.(line);
  };
  const flushers = [child.stdout, child.stderr].map((stream) => readLines(stream, take, keep));
  const onAbort = () => end('aborted');
  const stopClock = timeoutMs === undefined ? undefined : afterAwake(timeoutMs, () => end('timeout'));

  const { pid } = child;
  const done = new Promise<ProgramResult>((resolve, reject) => {
    child.once('error', reject);
    child.once('close', (code) => {
      for (const flush of flushers) flush();
      if (options.endsAll && pid !== undefined && process.platform !== 'win32') killGroup(pid, 'SIGKILL');
      resolve({ code: ended ? null : code, ended, output: output.slice(-keep).trimEnd() });
    });
  }).finally(() => {
    isGone = true;
    if (pid !== undefined) running.delete(pid);
    stopClock?.();
    signal?.removeEventListener('abort', onAbort);
  });
  if (signal?.aborted) onAbort();
  else signal?.addEventListener('abort', onAbort);
  const stop = () => {
    end('stopped');
    return done;
  };
  if (pid !== undefined) running.set(pid, stop);
  return { pid, done, stop };
}

export const runProgram = (command: string, args: readonly string[], options?: ProgramOptions) =>
  startProgram(command, args, options).done;

/** Asks the group to leave and forces it when it doesn't. */
function endGroup(child: ChildProcess, graceMs: number): void {
  if (child.pid === undefined) return;
  const pid = child.pid;
  killGroup(pid, 'SIGTERM');
  const cancel = after(graceMs, () => {
    killGroup(pid, 'SIGKILL');
    // Something that has left the group may hold the output open for ever.
    child.stdout?.destroy();
    child.stderr?.destroy();
  });
  child.once('close', cancel);
}

const quietly = { stdio: 'ignore', windowsHide: true } as const;
const treesOf = (...pids: number[]) => [...pids.flatMap((pid) => ['/pid', String(pid)]), '/t', '/f'];

/** Ends a program started as the head of its process group, with everything below it. */
export function killGroup(pid: number, signal: 'SIGTERM' | 'SIGKILL'): void {
  if (process.platform === 'win32') {
    spawn('taskkill', treesOf(pid), quietly).on('error', () => {});
    return;
  }
  try {
    process.kill(-pid, signal);
  } catch {
    // Already gone.
  }
}

/** At least the last `keep` characters. Cutting copies them all, so it is done seldom. */
const roughEnd = (text: string, keep: number) => (text.length > 2 * keep ? text.slice(-keep) : text);

/** Hands over whole lines; the answered function hands over what is left. */
function readLines(
  stream: NodeJS.ReadableStream | null,
  take: (line: string) => void,
  keep: number,
): () => void {
  let rest = '';
  const give = (line: string) => take(stripVTControlCharacters(line));
  stream?.setEncoding('utf8');
  stream?.on('data', (text: string) => {
    const [first, ...more] = text.split(/\r\n|\n|\r/);
    const lines = [`${rest}${first}`, ...more];
    // A line may never end.
    rest = roughEnd(lines.pop() ?? '', Math.max(keep, lineChars));
    for (const line of lines) give(line);
  });
  return () => {
    if (rest) give(rest);
    rest = '';
  };
}
