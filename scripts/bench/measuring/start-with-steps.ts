import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { startProgram } from '../../../common/processes/run-program.ts';

export interface SteppedStart {
  /** Holds the user's data and projects. */
  folder: string;
  /** Each runs its script in the window's page, then waits. */
  steps: { js?: string; wait: number }[];
  env?: NodeJS.ProcessEnv;
  /** A script has answered; `pid` is the process that all others stem from. */
  onValue?(pid: number): void;
}

/** Starts the application as a person does, lets it end after these steps, and answers the values of the scripts. */
export async function startWithSteps({ folder, steps, env, onValue }: SteppedStart): Promise<unknown[]> {
  const stepsFile = join(folder, 'steps.json');
  await writeFile(stepsFile, JSON.stringify(steps));
  const values: unknown[] = [];
  const npm = startProgram(process.platform === 'win32' ? 'npm.cmd' : 'npm', ['start'], {
    cwd: join(import.meta.dirname, '../../..'),
    env: {
      ...process.env,
      ...env,
      VELMORA_USER_DATA: join(folder, 'user'),
      VELMORA_PROJECTS_ROOT: join(folder, 'projects'),
      VELMORA_SMOKE_STEPS_FILE: stepsFile,
    },
    onLine(line) {
      const value = /^\[steps\] js → (.*)$/.exec(line)?.[1];
      if (value === undefined) return;
      values.push(JSON.parse(value));
      if (npm.pid) onValue?.(npm.pid);
    },
  });
  const { code, output } = await npm.done;
  if (code !== 0) throw new Error(`The application ended with code ${code}:\n${output}`);
  return values;
}
