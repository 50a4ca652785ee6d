import type { AppWindow } from '../../../desktop/windows.ts';
import type { Services } from '../services.ts';
import { type AskedRun, askedRuns } from './asked-runs.ts';
import { roomsOf } from './run.ts';
import { RunPage } from './run-page.ts';

export interface ScriptedRunContext {
  services: Services;
  window: AppWindow;
  packaged: boolean;
  quit(exitCode: number): void;
}

/** Unattended sessions that environment variables switch on. Each begins once the page has loaded, and ends the application. */
export function armScriptedRuns(context: ScriptedRunContext): void {
  const { env } = process;
  if (env.VELMORA_SMOKE_FLOW) env.VELMORA_BRIEF ||= 'skip';
  for (const asked of askedRuns(env, context.packaged)) {
    const stop = context.window.on('loaded', () => {
      stop();
      void runAndQuit(asked, context);
    });
  }
}

async function runAndQuit(
  { tag, timed, value, perform }: AskedRun,
  { window, services, quit }: ScriptedRunContext,
) {
  const rooms = roomsOf(services);
  const began = performance.now();
  const head = () => (timed ? `[${tag} ${((performance.now() - began) / 1000).toFixed(1)}s]` : `[${tag}]`);
  const log = (...parts: unknown[]) => console.log([head(), ...parts.map(String)].join(' '));
  let exitCode = 0;
  try {
    await perform({ page: new RunPage(window), rooms, env: process.env, log }, value);
    console.log(`[${tag}] ok`);
  } catch (error) {
    console.error(`[${tag}] failed`, error);
    exitCode = 1;
  }
  await rooms.previews.stopAll().catch((error: unknown) => console.warn('[preview]', error));
  quit(exitCode);
}
