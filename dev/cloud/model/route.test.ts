/*
 * Tests the model address of the local cloud over real HTTP: `start` runs a cloud on a free port,
 * signs in, and returns the `ask` that posts chat completions to it. With no key in the env,
 * answers come from rules queued through `control.model`; with one, the cloud calls a small HTTP
 * server that the last test sets up as the model. `readStream` folds a finished stream into one
 * object for comparing. Servers and folders are put on the shared `cleanups` list as they are
 * made, and it is emptied after each test.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { controlCloud } from '../control/client.ts';
import { startCloud } from '../server.ts';
import { modelSourceOf } from './upstream.ts';

const cleanups: (() => Promise<unknown>)[] = [];
afterEach(async () => {
  // `splice(0)` empties the list as it hands it over, so no cleanup runs twice. The reverse order
  // closes the cloud before its state folder is removed.
  for (const cleanup of cleanups.splice(0).reverse()) await cleanup();
});

/**
 * `env` defaults to an empty object and not to `process.env`, so a key set on the developer's
 * machine can't turn a scripted test into a real call.
 */
async function start(env: NodeJS.ProcessEnv = {}) {
  const stateFolder = await mkdtemp(join(tmpdir(), 'local-cloud-'));
  cleanups.push(() => rm(stateFolder, { recursive: true }));
  const cloud = await startCloud({ stateFolder, port: 0, model: modelSourceOf(env) });
  cleanups.push(cloud.close);
  const control = controlCloud(cloud.url);
  const { access_token } = await control.signIn();
  // Header values can't hold Chinese characters, so the project's name travels percent-encoded and
  // `decodeName` in the route turns it back.
  const headers = {
    authorization: `Bearer ${access_token}`,
    'content-type': 'application/json',
    'x-tova-project': 'p1',
    'x-tova-project-name': encodeURIComponent('陶艺 Kiln'),
  };
  const ask = (body: object) =>
    fetch(`${cloud.url}/api/llm/v1/chat/completions`, {
      method: 'POST',
      headers,
      body: JSON.stringify({ model: 'deepseek-flash', ...body }),
    });
  const usage = async () => (await fetch(`${cloud.url}/api/usage/detail?days=7&tz=0`, { headers })).json();
  return { control, ask, usage };
}

const marker = (data: object) => `<<tova-prompt:v1>>${JSON.stringify(data)}`;
const system = {
  role: 'system',
  content: marker({ kind: 'system', template: 'web-next', projectName: 'Kiln' }),
};
/**
 * No assistant message follows the user's, so this call is step 0 of its turn.
 */
const turn = { stream: true, messages: [system, { role: 'user', content: 'Make it blue' }] };

/** The deltas of a stream put together, as a client would. */
function readStream(text: string) {
  // Blank lines and the closing `data: [DONE]`, which is no JSON, are left out before parsing;
  // `slice(6)` drops the six characters of `data: `.
  const lines = text.split('\n').filter((line) => line.startsWith('data: {'));
  const events = lines.map((line) => JSON.parse(line.slice(6)));
  const deltas = events.flatMap(
    (event) => event.choices?.map((choice: { delta: object }) => choice.delta) ?? [],
  );
  const join = (pick: (delta: never) => string | undefined) =>
    deltas.map((delta) => pick(delta as never) ?? '').join('');
  // `input` joins the argument fragments of the first tool call in each delta, so it is whole JSON
  // only for an answer with a single tool.
  return {
    reasoning: join((delta: { reasoning_content?: string }) => delta.reasoning_content),
    text: join((delta: { content?: string }) => delta.content),
    input: join(
      (delta: { tool_calls?: { function: { arguments: string } }[] }) =>
        delta.tool_calls?.[0]?.function.arguments,
    ),
    finish: events.flatMap((event) => event.choices ?? []).findLast((choice) => choice.finish_reason)
      ?.finish_reason,
    usage: events.findLast((event) => event.usage)?.usage,
    whole: text.endsWith('data: [DONE]\n\n'),
  };
}

test('a scripted turn: thoughts, words, a tool, its answer, and the count of it all', async () => {
  const { control, ask, usage } = await start();
  const input = { path: 'app/page.tsx', content: '<main/>' };
  // Rules are tried in order. The first waits for step 1, so the opening calls at step 0 fall
  // through to the second, which gives its 429 to one call and the tool call to the next.
  await control.model(
    { when: { kind: 'system', step: 1 }, answers: [{ text: 'Done.' }] },
    {
      when: { kind: 'system', text: 'blue' },
      answers: [
        { error: { status: 429, retryAfterSeconds: 3 } },
        {
          reasoning: 'Hm',
          text: ['On', ' it'],
          tools: [{ name: 'write_file', input }],
          usage: { input: 900, output: 100, cached: 800 },
        },
      ],
    },
  );

  const busy = await ask(turn);
  expect([busy.status, busy.headers.get('retry-after')]).toEqual([429, '3']);
  const first = readStream(await (await ask(turn)).text());
  expect(first).toMatchObject({ reasoning: 'Hm', text: 'On it', finish: 'tool_calls', whole: true });
  expect(JSON.parse(first.input)).toEqual(input);

  // With an assistant message after the user's, the next call is step 1. The newest user words
  // still hold `blue`, but the first rule now fits and is found first.
  const tool = [
    { role: 'assistant', content: 'On it' },
    { role: 'tool', tool_call_id: 'c1', content: 'wrote' },
  ];
  const second = readStream(await (await ask({ ...turn, messages: [...turn.messages, ...tool] })).text());
  expect(second).toMatchObject({ text: 'Done.', finish: 'stop' });
  // Two calls and not three, because the 429 is thrown before anything is counted. `cached` stays
  // 800: the second answer names no counts and adds 0.
  expect(await usage()).toMatchObject({
    total: { calls: 2, cached: 800 },
    by_app: [{ key: 'p1', name: '陶艺 Kiln', local_project_id: 'p1' }],
  });
});

test('streams break off as told: cut, or with an error in the middle', async () => {
  const { control, ask } = await start();
  await control.model({
    answers: [
      { text: 'Half', breaksOff: 'cut' },
      { text: 'Half', breaksOff: { error: 'gone' } },
    ],
  });
  // The 200 has already arrived with the headers, so only reading the body can fail: it stops
  // without its proper end.
  await expect((await ask(turn)).text()).rejects.toThrow();
  // This body does end properly. The failure is an event inside it, so reading succeeds.
  expect(await (await ask(turn)).text()).toContain('data: {"error":{"message":"gone"}}');
});

const described = (description: string) => [
  { type: 'function', function: { name: 'x', description, parameters: {} } },
];

test.each([
  ['an unknown prompt', { messages: [{ role: 'system', content: marker({ kind: 'sonnet' }) }] }, 400],
  ['a broken marker', { messages: [{ role: 'system', content: '<<tova-prompt:v1>>{"kind":' }] }, 400],
  ['an unknown tool text', { ...turn, tools: described('<<tova-tool:v1:t00000000>>') }, 400],
  [
    'a hint with text around it',
    { messages: [{ role: 'user', content: `Hi\n${marker({ kind: 'hint', scenario: 'fix' })}\n{"a":1}` }] },
    200,
  ],
  ['a description of its own', { ...turn, tools: described('Reads a document') }, 200],
])('%s', async (_name, body, status) => {
  const { ask } = await start();
  const answer = await ask(body);
  expect(answer.status).toBe(status);
  // The marker whose JSON breaks off must be refused with an `unknown …` message too, not with a
  // parse error.
  if (status === 400) expect((await answer.json()).error.message).toMatch(/^unknown /);
});

test('with a key the call goes on to the real model, in its own terms, and streams back', async () => {
  const seen: {
    headers: IncomingHttpHeaders;
    body: { model: string; messages: { content: string }[]; tools: object };
  }[] = [];
  const model = createServer(async (request, response) => {
    let text = '';
    for await (const part of request) text += part;
    seen.push({ headers: request.headers, body: JSON.parse(text) });
    // The first call is streamed; from the second on the server answers 401, which the end of the
    // test relies on.
    if (seen.length > 1) return response.writeHead(401).end('{"error":{"message":"bad key"}}');
    response.writeHead(200, { 'content-type': 'text/event-stream' });
    // The event is split inside the word `Hello`, as chunks of a body don't keep to the bounds of
    // events.
    response.write('data: {"choices":[{"index":0,"delta":{"content":"Hel');
    response.write('lo"},"finish_reason":"stop"}]}\n\n');
    response.end(
      'data: {"choices":[],"usage":{"prompt_tokens":7,"completion_tokens":2}}\n\ndata: [DONE]\n\n',
    );
  });
  // The port is known only once the server listens, and `start` needs it for the base URL.
  await new Promise<void>((resolve) => model.listen(0, '127.0.0.1', resolve));
  cleanups.push(async () => model.close());
  // `modelSourceOf` strips the slash at the end of the base URL, which would otherwise double the
  // one before `chat/completions`. The pair in `DEEPSEEK_MODELS` replaces the built-in id for
  // `deepseek-flash`, the model `ask` names by default.
  const { ask, usage } = await start({
    DEEPSEEK_API_KEY: 'sk-test',
    DEEPSEEK_BASE_URL: `http://127.0.0.1:${(model.address() as AddressInfo).port}/`,
    DEEPSEEK_MODELS: 'deepseek-flash=small-one',
  });

  const tools = described('<<tova-tool:v1:tbb6feb4d>><<tova-tool:v1:inspect_game>>');
  expect(readStream(await (await ask({ ...turn, tools })).text())).toMatchObject({
    text: 'Hello',
    whole: true,
  });
  expect(seen[0]?.headers.authorization).toBe('Bearer sk-test');
  expect(seen[0]?.body.model).toBe('small-one');
  expect(seen[0]?.body.messages[0]?.content).toContain('You build "Kiln"');
  expect(JSON.stringify(seen[0]?.body)).not.toContain('<<tova-');
  // These are the counts of the model server's last event, which the route picks out while the
  // stream passes through.
  expect((await usage()).total).toMatchObject({ input: 7, output: 2 });

  const refused = await ask(turn);
  expect(refused.status, 'a 401 would sign the person out').toBe(400);
});
