import { type ProgramResult, runProgram } from '../../common/processes/run-program.ts';
import type { Command } from './start-alone.ts';

/** Runs a program to its end, with its own variables beside ours. */
export const runCommand = ({ command, args, env }: Command, timeoutMs?: number): Promise<ProgramResult> =>
  runProgram(command, args, { env: { ...process.env, ...env }, timeoutMs });
