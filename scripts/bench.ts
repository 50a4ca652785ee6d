/** Prints how fast the application is. Times depend on the machine: compare them with the column beside. */
import type { BenchRow } from '../common/bench.ts';
import { benchWindows } from '../desktop/windows/benches/windows.bench.ts';
import { benchTurnStart } from '../main/agent/turn/session.bench.ts';
import { benchDocuments } from '../main/documents/tools/documents.bench.ts';
import { benchSnapshots } from '../main/git/saving/snapshot.bench.ts';
import { benchPacking } from '../main/publishing/archive/packing.bench.ts';
import { benchChecks } from '../main/publishing/checks/checks.bench.ts';
import { benchAgent } from './bench/agent.bench.ts';
import { benchBoard } from './bench/board.bench.ts';
import { benchBoardWindow } from './bench/board-window.bench.ts';
import { benchChat } from './bench/chat.bench.ts';
import { benchIdle } from './bench/idle.bench.ts';
import { benchNewProduct } from './bench/new-product.bench.ts';
import { benchStart } from './bench/start.bench.ts';
import { benchSync } from './bench/sync.bench.ts';
import { placeTools, seedStore } from './seed.ts';

const heads = { name: '', value: 'Tova', compare: 'bare browser or git', limit: 'at most' };

await placeTools();
await seedStore();
const rows: BenchRow[] = [];
for (const bench of [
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
])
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
