import type { ProgramResult } from '../../../common/processes/run-program.ts';
import { messageOf } from '../../operations/errors.ts';
import { noticeStall } from './notice-stall.ts';
import { startInProject } from './start-in-project.ts';

export type TakeLine = (line: string) => void;

export interface LoggedRun {
  cwd: string;
  /** The project's folder, where the program runs deeper in it. */
  projectDir?: string;
  env: NodeJS.ProcessEnv;
  onLog?: TakeLine;
  /** How much of the end of the output is kept. */
  keep?: number;
  timeoutMs?: number;
  signal?: AbortSignal;
}

/** Nobody sits in front of these programs. */
export const unattended = {
  CI: '1',
  FORCE_COLOR: '0',
  // TypeScript takes any FORCE_COLOR for a yes, and then frames its errors for a terminal.
  NO_COLOR: '1',
};

/** Runs a project's program and hands on what it prints, without its blank lines. */
export async function runForProject(
  command: string,
  args: readonly string[],
  { onLog, keep = 4_000, signal, ...run }: LoggedRun,
): Promise<ProgramResult> {
  const stalled = new AbortController();
  const watch = noticeStall(() => stalled.abort());
  const onLine = (line: string) => {
    watch(line.trim());
    if (line.trim()) onLog?.(line.trim());
  };
  const ending = AbortSignal.any([stalled.signal, ...(signal ? [signal] : [])]);
  const program = await startInProject(command, args, { ...run, keep, onLine, signal: ending });
  return program.done;
}

/** A program that can't be started counts as one that has failed. */
export async function runLogged(
  command: string,
  args: readonly string[],
  { env, ...run }: LoggedRun,
): Promise<{ code: number; output: string }> {
  try {
    const { code, output } = await runForProject(command, args, { ...run, env: { ...env, ...unattended } });
    return { code: code ?? 1, output };
  } catch (error) {
    return { code: 1, output: messageOf(error) };
  }
}
