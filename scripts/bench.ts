/**
 * Prints how fast the application is. Times depend on the machine: compare them with the column beside.
 * Further words choose benchmarks: `npm run bench -- start idle`.
 */
import type { BenchRow } from '../common/bench.ts';
import { benchWindows } from '../desktop/windows/benches/windows.bench.ts';
import { benchTurnStart } from '../main/agent/turn/session.bench.ts';
import { benchPacking } from '../main/archive/packing.bench.ts';
import { benchDocuments } from '../main/documents/tools/documents.bench.ts';
import { benchSnapshots } from '../main/git/saving/snapshot.bench.ts';
import { benchChecks } from '../main/publishing/checks/checks.bench.ts';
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

await placeTools();
await seedStore();
const rows: BenchRow[] = [];
const benches = {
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
const words = process.argv.slice(2).map((word) => word.toLowerCase());
for (const [name, bench] of Object.entries(benches))
  if (words.length === 0 || words.some((word) => name.toLowerCase().includes(word)))
    rows.push(...(await bench()));

const columns = ['name', 'value', 'compare', 'limit'] as const;
const widths = columns.map((column) => Math.max(...[heads, ...rows].map((row) => row[column]?.length ?? 0)));
for (const row of [heads, ...rows]) {
  const cells = columns.map((column, n) => {
    const [text, width = 0] = [row[column] ?? '', widths[n]];
    return n === 0 ? text.padEnd(width) : text.padStart(width);
  });
  console.log(cells.join('   ').trimEnd());
}
// Programs that the measuring has started may still be on their way out.
process.exit(0);
