import type { ProgramResult } from '../../../../common/processes/run-program.ts';
import { within } from '../../../../common/waiting/within.ts';
import { tailText } from '../../../../shared/text/cut-text.ts';
import { messageOf } from '../../../operations/errors.ts';
import { forgetPreviewPids, recordPreviewPids } from '../../../preview/server/left-overs.ts';
import { unattended } from '../../../projects/running/run-logged.ts';
import {
  type ProjectProgram,
  type ProjectProgramOptions,
  startInProject,
} from '../../../projects/running/start-in-project.ts';
import { batchPrograms, interpreterArguments } from './windows-command.ts';

const outputChars = 12_000;
/** Enough for git to take its locks away, and short enough for Stop to feel at once. */
const endingGraceMs = 300;
/** Most programs are done by then, and aren't worth a note on the disk. */
const briefMs = 500;
const isWindows = process.platform === 'win32';

export interface ProcessOptions
  extends Pick<ProjectProgramOptions, 'cwd' | 'projectDir' | 'env' | 'signal' | 'keep'> {
  timeoutMs: number;
}

export interface ProcessResult {
  /** null when it was killed or never started. */
  code: number | null;
  output: string;
  /** It had taken away keys of the person or files of ours, which are back. */
  putBack?: boolean;
}

/** Runs a program for the agent or a gate. Never fails, and nothing that the program started outlives it. */
export async function runProcess(
  program: string,
  args: readonly string[],
  { env = process.env, keep = outputChars, ...options }: ProcessOptions,
): Promise<ProcessResult> {
  try {
    const given = { ...options, env: { ...env, ...unattended }, keep: keep + 2 };
    const running = await start(program, args, given);
    const { code, ended, output } = await endingAfterCrash(running);
    const putBack = await running.putBack();
    if (!ended) return { code, output: tailText(output, keep), putBack };
    const why = ended === 'timeout' ? `timeout after ${options.timeoutMs}ms, killed` : 'stopped';
    return { code, output: tailText(`${output}\n[${why}]`, keep), putBack };
  } catch (error) {
    return { code: null, output: `[could not start ${program}: ${messageOf(error)}]` };
  }
}

/** Its time limit dies with us, so it is noted beside the previews, which the next start clears away. */
async function endingAfterCrash({ pid, done }: ProjectProgram): Promise<ProgramResult> {
  if (pid === undefined || (await within(briefMs, done))) return done;
  const name = `command ${pid}`;
  void recordPreviewPids(name, [pid]);
  return done.finally(() => void forgetPreviewPids(name));
}

function start(program: string, args: readonly string[], given: ProjectProgramOptions) {
  const options = { ...given, graceMs: endingGraceMs, endsAll: true };
  if (!isWindows || !batchPrograms.has(program)) return startInProject(program, args, options);
  const interpreter = process.env.ComSpec ?? 'cmd.exe';
  return startInProject(interpreter, interpreterArguments(program, args), { ...options, verbatim: true });
}
