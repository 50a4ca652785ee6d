import { readFile, writeFile } from 'node:fs/promises';
import { sleep } from '../../common/waiting/sleep.ts';
import type { AppWindow } from '../../desktop/windows.ts';

export interface ScriptedRunContext {
  window: AppWindow;
  packaged: boolean;
  quit(exitCode: number): void;
  env?: NodeJS.ProcessEnv;
}

interface Step {
  js?: string;
  wait?: number;
  shot?: string;
}

/** Unattended checks of the window that environment variables switch on; each ends the application. */
export function armScriptedRuns({ window, packaged, quit, env = process.env }: ScriptedRunContext): void {
  const { VELMORA_SMOKE_OUT, VELMORA_SMOKE_STEPS_FILE } = env;
  if (VELMORA_SMOKE_OUT && !env.VELMORA_SMOKE_FLOW && !env.VELMORA_SMOKE_PUBLISH) {
    runOnce(window, quit, 'smoke', () => capturePage(window, VELMORA_SMOKE_OUT));
  }
  if (VELMORA_SMOKE_STEPS_FILE && !packaged) {
    runOnce(window, quit, 'steps', () => runSteps(window, VELMORA_SMOKE_STEPS_FILE));
  }
}

function runOnce(window: AppWindow, quit: (exitCode: number) => void, tag: string, run: () => Promise<void>) {
  const stop = window.on('loaded', async () => {
    stop();
    try {
      await run();
      console.log(`[${tag}] ok`);
      quit(0);
    } catch (error) {
      console.error(`[${tag}] failed`, error);
      quit(1);
    }
  });
}

async function capturePage(window: AppWindow, path: string): Promise<void> {
  await sleep(2500);
  const text = await window.run<string>('document.body.innerText');
  await saveCapture(window, path);
  console.log('[smoke] body:', JSON.stringify(text));
}

async function runSteps(window: AppWindow, path: string): Promise<void> {
  await sleep(3000);
  const steps = JSON.parse(await readFile(path, 'utf8')) as Step[];
  for (const { js, wait, shot } of steps) {
    if (js !== undefined) {
      const result = JSON.stringify(await window.run(js)) ?? 'undefined';
      console.log('[steps] js →', result.slice(0, 200));
    }
    if (wait !== undefined) await sleep(wait);
    if (shot !== undefined) {
      await saveCapture(window, shot);
      console.log('[steps] shot', shot);
    }
  }
}

async function saveCapture(window: AppWindow, path: string): Promise<void> {
  const picture = await window.capture();
  if (!picture) throw new Error('there is nothing to capture');
  await writeFile(path, picture);
}
