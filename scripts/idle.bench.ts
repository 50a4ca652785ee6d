import { mkdtemp, rm } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BenchRow } from '../common/bench.ts';
import { replaceFile } from '../common/replace-file.ts';
import { familyOf } from './process-family.ts';
import { startWithSteps } from './start-with-steps.ts';

const settleMs = 6_000;
const watchMs = 10_000;

/** The first start does this in the background, which is work and no idling. */
const fillStore = 'velmora.seedRetry().then(() => true)';

const screens = [
  { name: 'welcome screen', onboarding: 'reset', selector: '.welcome' },
  { name: 'workspace', onboarding: 'skip', selector: '.layout:not([inert])' },
];

/** What a window costs that nobody touches. Only Linux tells. */
export async function benchIdle(): Promise<BenchRow[]> {
  const rows: BenchRow[] = [];
  for (const screen of process.platform === 'linux' ? screens : []) {
    const percent = await idleLoad(screen);
    rows.push({
      name: `Idle ${screen.name}, all processes`,
      value: `${percent.toFixed(1)} % of a core`,
      limit: '3 %',
    });
  }
  return rows;
}

async function idleLoad({ name, onboarding, selector }: (typeof screens)[number]): Promise<number> {
  const folder = await mkdtemp(join(tmpdir(), 'tova-bench-'));
  const js = `document.querySelector('${selector}') !== null`;
  const readings: ReturnType<typeof readBusy>[] = [];
  try {
    const shown = await startWithSteps({
      folder,
      steps: [
        { js: fillStore, wait: settleMs },
        { js, wait: watchMs },
        { js, wait: 1_000 },
      ],
      env: { VELMORA_ONBOARDING: onboarding, ...(await homeWithModelKey(folder)) },
      onValue: (pid) => readings.push(readBusy(pid)),
    });
    const [, from, to] = await Promise.all(readings);
    if (!from || !to || shown.includes(false)) throw new Error(`The window does not show the ${name}`);
    return (100 * (to.busyMs - from.busyMs)) / (to.at - from.at);
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 10 });
  }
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
