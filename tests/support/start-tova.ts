import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { RunningProgram } from '../../common/processes/run-program.ts';
import { controlCloud } from '../../dev/cloud/control/client.ts';
import { attachToWindow } from './attach-to-window.ts';
import { type Computer, makeComputer } from './machine/computer.ts';

export interface RunningTova {
  computer: Computer;
  page: Page;
  /** Steers the local cloud that the application has started, or was given. */
  cloud: ReturnType<typeof controlCloud>;
  program: RunningProgram;
  /** What the application has printed so far. */
  log(): string;
  /** Closes the window, as a person would, and answers the exit code once everything has ended. */
  closeWindow(): Promise<number | null>;
  /** Ends it at once, as a crash does: nothing is tidied up. */
  crash(): Promise<void>;
}

export interface StartOptions {
  /** One that an earlier start has used; else a fresh one. */
  computer?: Computer;
  args?: string[];
  env?: NodeJS.ProcessEnv;
}

/** Starts the application and waits until its page is painted. It ends with the test file at the latest. */
export async function startTova({ computer, args, env }: StartOptions = {}): Promise<RunningTova> {
  const home = computer ?? (await makeComputer());
  const portFile = join(home.userData, 'browser', 'window', 'DevToolsActivePort');
  await rm(portFile, { force: true });

  const lines: string[] = [];
  const cloudUrl = Promise.withResolvers<string>();
  if (env?.VELMORA_CLOUD_URL) cloudUrl.resolve(env.VELMORA_CLOUD_URL);
  const program = home.launch({
    args,
    env: { TOVA_TEST_PORT: '0', ...env },
    onLine(line) {
      lines.push(line);
      const url = /^\[cloud\] (http:\S+)$/.exec(line)?.[1];
      if (url) cloudUrl.resolve(url);
    },
  });
  const ended = program.done.then(({ code, output }) => {
    throw new Error(`The application ended with code ${code} before it was ready:\n${output}`);
  });
  const page = await Promise.race([ended, attachToWindow(portFile)]);
  // Without a graphics card, a single sign of running work takes most of a processor.
  await page.emulateMedia({ reducedMotion: 'reduce' });

  return {
    computer: home,
    page,
    cloud: controlCloud(await cloudUrl.promise),
    program,
    log: () => lines.join('\n'),
    async closeWindow() {
      await page.close();
      return (await program.done).code;
    },
    async crash() {
      process.kill(program.pid ?? Number.NaN, 'SIGKILL');
      await program.done;
    },
  };
}
