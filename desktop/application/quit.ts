import type { QuitMoment } from '../application.ts';

/** The way out: by the application's own wish or by a signal, always through the hooks. */
export function makeQuit() {
  const hooks: Record<QuitMoment, (() => void)[]> = { before: [], will: [] };
  let leaving = false;

  const quit = (exitCode = 0) => {
    if (leaving) return;
    leaving = true;
    for (const moment of ['before', 'will'] as const) {
      for (const hook of hooks[moment]) {
        try {
          hook();
        } catch (error) {
          console.error('[quit] a hook failed:', error);
        }
      }
    }
    process.exit(exitCode);
  };
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => quit());

  return { quit, onQuit: (moment: QuitMoment, hook: () => void) => void hooks[moment].push(hook) };
}
