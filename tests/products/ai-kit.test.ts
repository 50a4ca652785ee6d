import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';

vi.mock('server-only', () => ({}));

const templates = join(import.meta.dirname, '../../packages/templates');
const kit = join(templates, 'web-next/kits/ai/files/src/lib/ai.ts');
const { askAi }: { askAi(question: string, options: object): Promise<object> } = await import(kit);

afterEach(() => {
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

const hello = () => Response.json({ choices: [{ message: { content: 'Hello' } }] });

/** The answer, and which key went to which host. */
async function ask(env: Record<string, string>, reply: () => Response = hello) {
  for (const name of ['AI_API_KEY', 'ANTHROPIC_API_KEY', 'AI_PROVIDER', 'AI_BASE_URL', 'AI_MODEL']) {
    vi.stubEnv(name, env[name]);
  }
  const sent: string[] = [];
  vi.stubGlobal('fetch', async (url: string, { headers }: RequestInit) => {
    sent.push(`${new URL(url).host} ${new Headers(headers).get('authorization')}`);
    return reply();
  });
  return { answer: await askAi('Hi', { language: 'id' }), sent };
}

const hex = '0'.repeat(32);

test.each<[Record<string, string>, string]>([
  [{ AI_API_KEY: `sk-${hex}` }, `api.deepseek.com Bearer sk-${hex}`],
  [{ AI_API_KEY: `sk-${hex}`, AI_PROVIDER: 'openai' }, `api.openai.com Bearer sk-${hex}`],
  [{ AI_API_KEY: 'one', AI_PROVIDER: 'glm', ANTHROPIC_API_KEY: 'two' }, 'open.bigmodel.cn Bearer one'],
  [{ ANTHROPIC_API_KEY: 'two', AI_PROVIDER: 'glm' }, 'api.anthropic.com Bearer two'],
  [{ AI_API_KEY: 'one', AI_BASE_URL: 'http://localhost:9/v1', AI_MODEL: 'own' }, 'localhost:9 Bearer one'],
])('a key goes to its own provider only: %o', async (env, sent) => {
  expect(await ask(env)).toEqual({ answer: { ok: true, text: 'Hello' }, sent: [sent] });
});

test.each<[Record<string, string>, string]>([
  [{}, 'no-key'],
  [{ AI_API_KEY: 'of-nobody-known' }, 'settings'],
])('%o is told plainly and nobody is asked', async (env, problem) => {
  const answer = { ok: false, problem, text: expect.stringContaining('belum') };
  expect(await ask(env)).toEqual({ answer, sent: [] });
});

test.each([
  [401, 'settings'],
  [429, 'busy'],
  [200, 'failed'],
])('status %i without an answer is the problem "%s" and repeats nothing', async (status, problem) => {
  const { answer } = await ask({ AI_API_KEY: 'sk-secret' }, () => new Response('sk-secret', { status }));
  expect(answer).toEqual({ ok: false, problem, text: expect.not.stringContaining('secret') });
});

test('apps get the same kit as websites', () => {
  const forApps = join(templates, 'mobile-expo/kits/ai/files/server/src/lib/ai.ts');
  expect(readFileSync(forApps, 'utf8')).toBe(readFileSync(kit, 'utf8'));
});
