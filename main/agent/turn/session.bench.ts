import { rm } from 'node:fs/promises';
import type { ModelMessage } from 'ai';
import { type BenchRow, inMs, percentile } from '../../../common/bench.ts';
import { createModel } from '../../models/create-model.ts';
import { makeSession } from './session.fixture.ts';

const files = Object.fromEntries(
  Array.from({ length: 1000 }, (_, n) => [
    `src/${n % 40}/${n}.ts`,
    `export const value${n} = ${n};\n`.repeat(60),
  ]),
);

const history = Array.from({ length: 125 }).flatMap((_, n): ModelMessage[] => {
  const call = { toolCallId: `call-${n}`, toolName: 'read_file' };
  return [
    { role: 'user', content: `Change page ${n}. `.repeat(10) },
    { role: 'assistant', content: [{ type: 'tool-call', ...call, input: { path: `src/${n}.ts` } }] },
    {
      role: 'tool',
      content: [{ type: 'tool-result', ...call, output: { type: 'text', value: 'x'.repeat(1000) } }],
    },
    { role: 'assistant', content: 'Done. '.repeat(50) },
  ];
});

/** How long a turn prepares before it asks the model. */
export async function benchTurnStart(): Promise<BenchRow[]> {
  let askedAt = 0;
  const refuse = async () => {
    askedAt = performance.now();
    return new Response('', { status: 402 });
  };
  const model = createModel({ vendor: 'deepseek', apiKey: 'bench', fetch: refuse });
  const { root, git, session, say } = await makeSession({ model }, files);
  try {
    session.setHistory(history);
    const times: number[] = [];
    for (let turn = 0; turn < 10; turn++) {
      const sentAt = performance.now();
      await say('Make the list longer');
      times.push(askedAt - sentAt);
    }
    const [first = 0, ...later] = times;
    return [
      {
        name: 'First turn to its model request (1,000 files, 500 messages)',
        value: inMs(first),
        limit: '300 ms',
      },
      { name: 'Later turns, median', value: inMs(percentile(later, 0.5)), limit: '300 ms' },
    ];
  } finally {
    await git.stop();
    await rm(root, { recursive: true, force: true });
  }
}
