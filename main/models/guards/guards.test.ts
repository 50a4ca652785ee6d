import { jsonSchema, type ToolSet } from 'ai';
import { expect, test } from 'vitest';
import type { ModelStreamPart } from '../model.ts';
import { parseDsmlCalls } from './dsml.ts';
import { dsmlRecoveryStream } from './tool-call-recovery.ts';
import { guardRepeatCalls, guardToolTimeouts } from './tool-guards.ts';

const toolOf = (execute: () => Promise<string>): ToolSet => ({
  read_file: { inputSchema: jsonSchema({}), execute },
  edit_file: { inputSchema: jsonSchema({}), execute },
});
const look = (tools: ToolSet, input: object) =>
  tools.read_file?.execute?.(input, { toolCallId: '1', messages: [], context: undefined });

test('the fourth identical call is refused, unless something was written since', async () => {
  const tools = guardRepeatCalls(toolOf(async () => 'seen'));
  const answers = await Promise.all([...'aaaab'].map((path) => look(tools, { path })));
  const refused = { error: expect.stringContaining('read_file 3 次') };
  expect(answers).toEqual(['seen', 'seen', 'seen', refused, 'seen']);
  expect(await look(tools, { path: 'a' })).toMatchObject({ error: expect.stringContaining('4 次') });
  await tools.edit_file?.execute?.({}, { toolCallId: '2', messages: [], context: undefined });
  expect(await look(tools, { path: 'a' })).toBe('seen');
});

test('a tool that never answers is given up; a failure passes', async () => {
  const hanging = toolOf(() => new Promise(() => {}));
  expect(await look(guardToolTimeouts(hanging, 1), {})).toEqual({
    error: expect.stringContaining('已放弃'),
  });
  await expect(look(guardToolTimeouts(toolOf(() => Promise.reject(new Error('no')))), {})).rejects.toThrow(
    'no',
  );
});

const parameter = (name: string, isText: boolean, value: string) =>
  `<｜DSML｜parameter name="${name}" string="${isText}">${value}</｜DSML｜parameter>`;
const invoke = (body: string) => `<｜DSML｜invoke name="read_file">${body}</｜DSML｜invoke>`;

test('parameters are JSON only where they say so and are', () => {
  const body = parameter('a', false, '5') + parameter('b', false, 'abc') + parameter('c', true, ' 5\n');
  expect(parseDsmlCalls(invoke(body))?.calls).toEqual([
    { toolName: 'read_file', input: '{"a":5,"b":"abc","c":" 5\\n"}' },
  ]);
});

async function recover(deltas: string[]) {
  const usage = {
    inputTokens: { total: 0, noCache: 0, cacheRead: 0, cacheWrite: 0 },
    outputTokens: { total: 0, text: 0, reasoning: 0 },
  };
  const source = new ReadableStream<ModelStreamPart>({
    start(output) {
      for (const delta of deltas) output.enqueue({ type: 'text-delta', id: 't', delta });
      output.enqueue({ type: 'text-end', id: 't' });
      output.enqueue({ type: 'finish', finishReason: { unified: 'stop', raw: 'stop' }, usage });
      output.close();
    },
  });
  const seen = { text: '', rest: [] as string[] };
  for await (const part of source.pipeThrough(dsmlRecoveryStream())) {
    if (part.type === 'text-delta') seen.text += part.delta;
    else if (part.type === 'tool-call') seen.rest.push(part.input);
    else seen.rest.push(part.type === 'finish' ? part.finishReason.unified : part.type);
  }
  return seen;
}

test.each([
  [
    `If a < b. ${invoke(parameter('path', true, 'x'))}`,
    'If a < b. ',
    ['text-end', '{"path":"x"}', 'tool-calls'],
  ],
  [
    'Not <｜this, nor <｜DSML｜invoke name="half',
    'Not <｜this, nor <｜DSML｜invoke name="half',
    ['text-end', 'stop'],
  ],
])('a streamed %j is read alike however it is cut', async (said, text, rest) => {
  expect(await recover([said])).toEqual({ text, rest });
  expect(await recover([...said])).toEqual({ text, rest });
});
