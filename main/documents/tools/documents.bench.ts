import { join } from 'node:path';
import { type BenchRow, inMs, measure } from '../../../common/bench.ts';
import { createWindows } from '../../../desktop/windows/create-windows.ts';
import { temporaryFolder } from '../../../desktop/windows/testing.ts';
import { callerOf } from '../../agent/tools/tools.fixture.ts';
import { createDocTools } from './doc-tools.ts';

const numbers = (count: number) => Array.from({ length: count }, (_, index) => index + 1);
const paragraph = '邻居们可以在这里借梯子和电钻。 Neighbours lend each other ladders and drills. '.repeat(6);

/** Each is the first of its kind, so loading the writer and starting the hidden browser count. */
export async function benchDocuments(): Promise<BenchRow[]> {
  const folder = await temporaryFolder();
  const windows = createWindows({ profiles: join(folder.path, 'window'), languages: ['en'] });
  const call = callerOf(createDocTools({ root: folder.path, windows, attachments: () => [] }));
  const row = async (name: string, tool: string, input: object, limit = '2 s'): Promise<BenchRow> => {
    return { name, value: inMs(await measure(() => call(tool, { path: 'bench', ...input }))), limit };
  };
  const markdown = numbers(50)
    .map((page) => `# ${page}\n\n${`${paragraph}\n\n`.repeat(6)}`)
    .join('');
  const rows = numbers(10_000).map((n) => [`梯子 ${n}`, 'Tangga', n, n * 1.5, `=C${n}*D${n}`]);
  const html = numbers(10)
    .map((page) => `<h1 style="break-before:page">${page}</h1>${`<p>${paragraph}</p>`.repeat(4)}`)
    .join('');
  try {
    return [
      await row('A Word file of 50 pages', 'word_create', { markdown }),
      await row('A sheet of 10,000 formulas', 'excel_create', { sheets: [{ name: 'Loans', rows }] }, '3 s'),
      await row('A PDF of 10 pages', 'pdf_create', { html }),
    ];
  } finally {
    await windows.closeAll();
    await folder.remove();
  }
}
