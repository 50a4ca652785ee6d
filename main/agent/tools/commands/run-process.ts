import {
  killGroup,
  type ProgramOptions,
  type ProgramResult,
  type RunningProgram,
  startProgram,
} from '../../../../common/processes/run-program.ts';
import { within } from '../../../../common/waiting/within.ts';
import { tailText } from '../../../../shared/text/cut-text.ts';
import { messageOf } from '../../../operations/errors.ts';
import { forgetPreviewPids, recordPreviewPids } from '../../../preview/server/left-overs.ts';
import { unattended } from '../../../projects/running/run-logged.ts';
import { batchPrograms, interpreterArguments } from './windows-command.ts';

const outputChars = 12_000;
/** Enough for git to take its locks away, and short enough for Stop to feel at once. */
const endingGraceMs = 300;
/** Most programs are done by then, and aren't worth a note on the disk. */
const briefMs = 500;
const isWindows = process.platform === 'win32';

export interface ProcessOptions extends Pick<ProgramOptions, 'env' | 'signal' | 'keep'> {
  cwd: string;
  timeoutMs: number;
}

export interface ProcessResult {
  /** null when it was killed or never started. */
  code: number | null;
  output: string;
}

/** Runs a program for the agent or a gate. Never fails, and nothing that the program started outlives it. */
export async function runProcess(
  program: string,
  args: readonly string[],
  { env = process.env, keep = outputChars, ...options }: ProcessOptions,
): Promise<ProcessResult> {
  try {
    const running = start(program, args, { ...options, env: { ...env, ...unattended }, keep: keep + 2 });
    const { code, ended, output } = await endingAfterCrash(running);
    if (running.pid !== undefined && !isWindows) killGroup(running.pid, 'SIGKILL');
    if (!ended) return { code, output: tailText(output, keep) };
    const why = ended === 'timeout' ? `timeout after ${options.timeoutMs}ms, killed` : 'stopped';
    return { code, output: tailText(`${output}\n[${why}]`, keep) };
  } catch (error) {
    return { code: null, output: `[could not start ${program}: ${messageOf(error)}]` };
  }
}

/** Its time limit dies with us, so it is noted beside the previews, which the next start clears away. */
async function endingAfterCrash({ pid, done }: RunningProgram): Promise<ProgramResult> {
  if (pid === undefined || (await within(briefMs, done))) return done;
  const name = `command ${pid}`;
  void recordPreviewPids(name, [pid]);
  return done.finally(() => void forgetPreviewPids(name));
}

function start(program: string, args: readonly string[], given: ProgramOptions) {
  const options = { ...given, graceMs: endingGraceMs };
  if (!isWindows || !batchPrograms.has(program)) return startProgram(program, args, options);
  const interpreter = process.env.ComSpec ?? 'cmd.exe';
  return startProgram(interpreter, interpreterArguments(program, args), { ...options, verbatim: true });
}
