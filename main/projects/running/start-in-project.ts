import {
  type ProgramOptions,
  type ProgramResult,
  type RunningProgram,
  startProgram,
} from '../../../common/processes/run-program.ts';
import { keepOwnFiles } from '../keeping/own-files.ts';

export interface ProjectProgramOptions extends ProgramOptions {
  cwd: string;
  /** The project's folder, where the program runs deeper in it. */
  projectDir?: string;
}

export interface ProjectProgram {
  readonly pid: RunningProgram['pid'];
  readonly done: Promise<ProgramResult>;
  stop(): Promise<ProgramResult>;
  /**
   * Puts back what it has taken away of the chat and the person's keys, and says whether there was any. That comes by
   * itself at its end; a server runs on for hours, so it is asked for once that is up.
   */
  putBack(): Promise<boolean>;
}

/** Starts a program in a project. All do so here, for most run scripts of the product or of its packages. */
export async function startInProject(
  command: string,
  args: readonly string[],
  { projectDir, ...options }: ProjectProgramOptions,
): Promise<ProjectProgram> {
  const putBack = await keepOwnFiles(projectDir ?? options.cwd);
  try {
    const program = startProgram(command, args, options);
    const done = program.done.finally(putBack);
    const stop = () => {
      program.stop().catch(() => {}); // `done` tells of a program that never started
      return done;
    };
    return { pid: program.pid, done, stop, putBack };
  } catch (error) {
    await putBack();
    throw error;
  }
}
