import { expect, test } from 'vitest';
import { callerOf } from '../tools.fixture.ts';
import { createWebClient } from './web-client.ts';
import { webTools } from './web-tools.ts';

function endpoint(answer: string, status = 200) {
  const requests: Request[] = [];
  const client = createWebClient({
    baseUrl: 'http://tools.test/api//',
    apiKey: 'key',
    fetch: async (url, init) => {
      requests.push(new Request(url, init));
      return new Response(answer, { status });
    },
  });
  return { client, requests, call: callerOf(webTools(client)) };
}

test('a search is told as a numbered list', async () => {
  const results = [
    { title: 'no address' },
    { title: 'A', url: 'http://a', snippet: 'one\n  two', site_name: 'Site', date: '2026-01-02T03:04' },
    { url: 'http://b', summary: 'long', snippet: 'short' },
  ];
  const { client, requests, call } = endpoint(JSON.stringify({ results }));
  expect(await call('web_search', { query: '  ' })).toBe('no results');
  await client.search(' tea ', 25);
  expect(requests[0]?.url).toBe('http://tools.test/api/search');
  expect(requests[0]?.headers.get('authorization')).toBe('Bearer key');
  expect(await requests[0]?.json()).toEqual({ query: 'tea', count: 10 });
  expect(await call('web_search', { query: 'tea' })).toBe(
    '1. A\n   http://a\n   (Site · 2026-01-02)\n   one two\n2. \n   http://b\n   long',
  );
});

test('a long page is cut, and says so', async () => {
  const { call } = endpoint(JSON.stringify({ title: 'T', content: 'x'.repeat(12_001) }));
  expect(await call('fetch_url', { url: 'http://a.test' })).toBe(
    `# T\n\n${'x'.repeat(12_000)}\n\n…(全文 12001 字符,已截断到 12000)`,
  );
});

test.each([
  ['{"error":"a"}', 'a'],
  ['{"error":{"message":"b"}}', 'b'],
  ['{"message":"c"}', 'c'],
  ['<html>', '<html>'],
  ['', 'HTTP 502'],
])('the refusal %s reads %s', async (body, message) => {
  await expect(endpoint(body, 502).client.fetch('http://a.test')).rejects.toEqual(new Error(message));
});
