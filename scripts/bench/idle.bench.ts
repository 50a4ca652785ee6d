import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BenchRow } from '../../common/bench.ts';
import { homeWithModelKey } from './measuring/own-model-key.ts';
import { familyOf } from './measuring/process-family.ts';
import { startWithSteps } from './measuring/start-with-steps.ts';

/** After their work, the processes and the website's own server tidy their memory for most of a minute. */
const settleMs = 50_000;
const watchMs = 20_000;

/** Filling the package store and building a preview is work, no idling: each screen first waits for its own. */
const fillStore = 'velmora.seedRetry().then(() => true)';
const makeWebsite = `${fillStore}.then(() => velmora.createProject('Bench', 'web')).then(() => true)`;
const showWebsite = 'velmora.listProjects().then(([{ id }]) => velmora.previewStart(id)).then(() => true)';

/** The welcome is only for those who have a product. */
const screens = [
  { name: 'start page', onboarding: 'skip', selector: '.layout.start', website: false },
  { name: 'welcome screen', onboarding: 'reset', selector: '.welcome', website: true },
  { name: 'workspace with a website', onboarding: 'skip', selector: '.layout:not(.start)', website: true },
];

/**
 * What a window costs that nobody touches. Only Linux tells. The screens wait side by side, since each is counted
 * by the processor time of its own processes.
 */
export async function benchIdle(): Promise<BenchRow[]> {
  if (process.platform !== 'linux') return [];
  return Promise.all(
    screens.map(async (screen) => {
      const folder = await mkdtemp(join(tmpdir(), 'tova-bench-'));
      try {
        const value = `${(await idlePercent(folder, screen)).toFixed(1)} % of a core`;
        return { name: `Idle ${screen.name}, all processes`, value, limit: '3 %' };
      } finally {
        await rm(folder, { recursive: true, force: true, maxRetries: 10 });
      }
    }),
  );
}

async function idlePercent(folder: string, screen: (typeof screens)[number]): Promise<number> {
  const env = { VELMORA_ONBOARDING: screen.onboarding, ...(await homeWithModelKey(folder)) };
  if (screen.website) await startWithSteps({ folder, env, steps: [{ js: makeWebsite, wait: 0 }] });
  const isShown = `document.querySelector('${screen.selector}') !== null`;
  const readings: ReturnType<typeof readBusy>[] = [];
  const answers = await startWithSteps({
    folder,
    env,
    steps: [
      { js: screen.website ? showWebsite : fillStore, wait: settleMs },
      { js: isShown, wait: watchMs },
      { js: isShown, wait: 5_000 },
    ],
    onValue: (pid) => readings.push(readBusy(pid)),
  });
  const [, from, to] = await Promise.all(readings);
  if (!from || !to || answers.includes(false)) throw new Error(`The window does not show the ${screen.name}`);
  if (to.busyMs < from.busyMs)
    throw new Error(`A process of the ${screen.name} was ended while it was watched`);
  return (100 * (to.busyMs - from.busyMs)) / (to.at - from.at);
}

async function readBusy(root: number) {
  const family = await familyOf(root);
  return { at: performance.now(), busyMs: family.reduce((sum, { busyMs }) => sum + busyMs, 0) };
}
