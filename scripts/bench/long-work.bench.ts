import { readdir, readlink } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import type { BenchRow } from '../../common/bench.ts';
import { sleep } from '../../common/waiting/sleep.ts';
import type { ModelAnswer } from '../../dev/cloud/control/client.ts';
import { bridgeOf, brief, calling } from '../../tests/support/agent.ts';
import { enterWorkspace } from '../../tests/support/enter-workspace.ts';
import { withFreshTova } from '../../tests/support/with-fresh-tova.ts';
import { ownMemoryOf } from './measuring/memory.ts';
import { type FamilyMember, familyOf, readIfRunning } from './measuring/process-family.ts';

const turns = 100;
const firstLook = 10;
/** Until the checks' own programs have ended and the processes have tidied their memory. */
const restMs = 45_000;

/** An hour's work on one website: every turn is typed, changes the page, is checked, previewed and saved. */
export async function benchLongWork(): Promise<BenchRow[]> {
  if (process.platform !== 'linux') return [];
  return withFreshTova(async (page, cloud, pid) => {
    page.setDefaultTimeout(180_000);
    await enterWorkspace(page, cloud);
    await bridgeOf(page).seedRetry();
    const { id, dir } = await bridgeOf(page).createProject('Bench', 'web');
    const agreed = [calling('save_brief', { ...brief, status: 'confirmed' }), { text: 'Agreed.' }];
    await cloud.model({ when: { kind: 'system' }, answers: agreed });
    await bridgeOf(page).chatSend(id, 'A site where my neighbours can borrow tools');
    await page.reload();
    const held: Record<string, string>[] = [];
    for (let turn = 1; turn <= turns; turn++) {
      await cloud.reset();
      await cloud.model({ when: { kind: 'system' }, answers: answersOf(turn) });
      await work(page, turn);
      if (turn !== firstLook && turn !== turns) continue;
      await cloud.reset();
      await sleep(restMs);
      held.push(await heldBy(pid, dir));
    }
    const [early, late] = held;
    return Object.entries(late ?? {}).map(([what, value]) => ({
      name: `${what} after ${turns} turns, and after ${firstLook}`,
      value,
      compare: early?.[what],
    }));
  });
}

function answersOf(turn: number): ModelAnswer[] {
  const content = `export default function HomePage() {\n  return <h1>Borrow one of ${turn} tools from your neighbours</h1>;\n}\n`;
  return [
    calling('read_file', { path: 'src/app/page.tsx' }),
    calling('write_file', { path: 'src/app/page.tsx', content }),
    calling('start_preview'),
    calling('inspect_preview'),
    { text: `The page counts ${turn} tools now.` },
  ];
}

async function work(page: Page, turn: number): Promise<void> {
  const input = page.locator('.composer textarea');
  await input.fill(`Add tool number ${turn} to the list on the first page, below the others`);
  await input.press('Enter');
  await page.getByText(`The page counts ${turn} tools now.`).waitFor();
  await page.locator('.composer').getByRole('button', { name: 'Stop' }).waitFor({ state: 'hidden' });
}

async function heldBy(root: number, projectDir: string): Promise<Record<string, string>> {
  const family = await familyOf(root);
  const folders = await Promise.all(family.map(({ pid }) => readlink(`/proc/${pid}/cwd`).catch(() => '')));
  const commands = await Promise.all(family.map(({ pid }) => readIfRunning(`/proc/${pid}/cmdline`)));
  const websites = family.filter((_, index) => folders[index]?.startsWith(projectDir));
  const clouds = family.filter((_, index) => commands[index]?.includes('dev/cloud/main.ts'));
  const ours = family.filter((member) => !websites.includes(member) && !clouds.includes(member));
  const sum = async (members: FamilyMember[], of: (pid: number) => Promise<number>) =>
    (await Promise.all(members.map(({ pid }) => of(pid)))).reduce((all, one) => all + one, 0);
  const openFiles = async (pid: number) => (await readdir(`/proc/${pid}/fd`).catch(() => [])).length;
  return {
    Processes: String(family.length),
    'Open files': String(await sum(family, openFiles)),
    'Own memory of the main process': `${await ownMemoryOf(root)} MB`,
    "Own memory of all Tova's processes": `${await sum(ours, ownMemoryOf)} MB`,
    'Own memory of the local cloud': `${await sum(clouds, ownMemoryOf)} MB`,
    "Own memory of the website's development server": `${await sum(websites, ownMemoryOf)} MB`,
  };
}
