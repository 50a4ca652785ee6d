/**
 * Prints how fast the application is. Times depend on the machine: compare them with the column beside.
 * Further words choose benchmarks: `npm run bench -- start idle`.
 */
import type { BenchRow } from '../common/bench.ts';
import { stopPrograms } from '../common/processes/run-program.ts';
import { benchWindows } from '../desktop/windows/benches/windows.bench.ts';
import { benchTurnStart } from '../main/agent/turn/session.bench.ts';
import { benchPacking } from '../main/archive/packing.bench.ts';
import { benchDocuments } from '../main/documents/tools/documents.bench.ts';
import { benchSnapshots } from '../main/git/saving/snapshot.bench.ts';
import { benchChecks } from '../main/publishing/checks/checks.bench.ts';
import temporaryFolder from '../tests/support/machine/temporary-folder.ts';
import { benchAgent } from './bench/agent.bench.ts';
import { benchBoard } from './bench/board.bench.ts';
import { benchBoardWindow } from './bench/board-window.bench.ts';
import { benchChat } from './bench/chat.bench.ts';
import { benchIdle } from './bench/idle.bench.ts';
import { benchLongWork } from './bench/long-work.bench.ts';
import { benchNewProduct } from './bench/new-product.bench.ts';
import { benchStart } from './bench/start.bench.ts';
import { benchSync } from './bench/sync.bench.ts';
import { placeTools, seedStore } from './seed.ts';

const heads = { name: '', value: 'Tova', compare: 'bare browser or git', limit: 'at most' };
const columns = [
  ['name', 76],
  ['value', 18],
  ['compare', 19],
  ['limit', 9],
] as const;

function print(row: BenchRow): void {
  const cells = columns.map(([column, width], n) => {
    const text = row[column] ?? '';
    return n === 0 ? text.padEnd(width) : text.padStart(width);
  });
  console.log(cells.join('  ').trimEnd());
}

/** The longest comes last. */
const benches: Record<string, () => Promise<BenchRow[]> | AsyncIterable<BenchRow>> = {
  benchStart,
  benchIdle,
  benchWindows,
  benchSnapshots,
  benchPacking,
  benchChecks,
  benchSync,
  benchTurnStart,
  benchAgent,
  benchChat,
  benchDocuments,
  benchBoard,
  benchBoardWindow,
  benchNewProduct,
  benchLongWork,
};

async function measureAll(words: string[]): Promise<void> {
  await placeTools();
  await seedStore();
  print(heads);
  for (const [name, bench] of Object.entries(benches)) {
    if (words.length > 0 && !words.some((word) => name.toLowerCase().includes(word))) continue;
    console.log(`\n${name.replace('bench', '')} …`);
    // Some tell each figure as it is there, the others all together.
    for await (const row of await bench()) print(row);
  }
}

const interrupted = new Promise<void>((resolve) => {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
    process.once(signal, () => {
      console.error(`\nStopped by ${signal}: all that was started ends.`);
      process.exitCode = 1;
      resolve();
    });
});

const removeFolder = temporaryFolder();
const words = process.argv.slice(2).map((word) => word.toLowerCase());
await Promise.race([measureAll(words), interrupted]).catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});
await stopPrograms();
removeFolder();
// What was interrupted may still wait for something.
process.exit();
