import { mkdtemp, rm } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BenchRow } from '../common/bench.ts';
import { replaceFile } from '../common/replace-file.ts';
import { familyOf } from './process-family.ts';
import { startWithSteps } from './start-with-steps.ts';

/** After their work, the processes and the website's own server tidy their memory for most of a minute. */
const settleMs = 50_000;
const watchMs = 20_000;

/** Filling the package store and building a preview is work, no idling: each screen first waits for its own. */
const fillStore = 'velmora.seedRetry()';
const showWebsite = `(async () => {
  const [project = await velmora.createProject('Bench', 'web')] = await velmora.listProjects();
  await velmora.previewStart(project.id);
})()`;

/** In this order: the welcome is only for those who have a product. */
const screens = [
  { name: 'start page', onboarding: 'skip', selector: '.layout.start', first: fillStore, last: showWebsite },
  { name: 'welcome screen', onboarding: 'reset', selector: '.welcome', first: showWebsite },
  {
    name: 'workspace with a website',
    onboarding: 'skip',
    selector: '.layout:not(.start)',
    first: showWebsite,
  },
];

/** What a window costs that nobody touches. Only Linux tells. */
export async function benchIdle(): Promise<BenchRow[]> {
  if (process.platform !== 'linux') return [];
  const folder = await mkdtemp(join(tmpdir(), 'tova-bench-'));
  try {
    const rows: BenchRow[] = [];
    for (const screen of screens) {
      const value = `${(await idlePercent(folder, screen)).toFixed(1)} % of a core`;
      rows.push({ name: `Idle ${screen.name}, all processes`, value, limit: '3 %' });
    }
    return rows;
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}

async function idlePercent(folder: string, screen: (typeof screens)[number]): Promise<number> {
  const done = (work = 'Promise.resolve()') => `${work}.then(() => true)`;
  const isShown = `document.querySelector('${screen.selector}') !== null`;
  const readings: ReturnType<typeof readBusy>[] = [];
  const answers = await startWithSteps({
    folder,
    steps: [
      { js: done(screen.first), wait: settleMs },
      { js: isShown, wait: watchMs },
      { js: isShown, wait: 1_000 },
      { js: done(screen.last), wait: 0 },
    ],
    env: { VELMORA_ONBOARDING: screen.onboarding, ...(await homeWithModelKey(folder)) },
    onValue: (pid) => readings.push(readBusy(pid)),
  });
  const [, from, to] = await Promise.all(readings);
  if (!from || !to || answers.includes(false)) throw new Error(`The window does not show the ${screen.name}`);
  return (100 * (to.busyMs - from.busyMs)) / (to.at - from.at);
}

/** With a model key of one's own no account is asked for. This one is never used. */
async function homeWithModelKey(home: string): Promise<NodeJS.ProcessEnv> {
  await replaceFile(join(home, '.config/velmora-local/deepseek.env'), 'DEEPSEEK_API_KEY=unused\n');
  return { HOME: home, XAUTHORITY: process.env.XAUTHORITY ?? join(homedir(), '.Xauthority') };
}

async function readBusy(root: number) {
  const family = await familyOf(root);
  return { at: performance.now(), busyMs: family.reduce((sum, { busyMs }) => sum + busyMs, 0) };
}
