import { asObject, type JsonObject, textOrEmpty } from '../../../../shared/as-object.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';

const timeoutMs = 30_000;

export interface WebSearchHit {
  title: string;
  url: string;
  summary: string;
  date: string | null;
  site: string | null;
}

export interface WebClient {
  search(query: string, count?: number, signal?: AbortSignal): Promise<WebSearchHit[]>;
  fetch(url: string, signal?: AbortSignal): Promise<{ title: string; content: string }>;
}

export interface WebClientSettings {
  baseUrl: string;
  apiKey: string;
  headers?: Record<string, string>;
  fetch?(url: string, init: RequestInit): Promise<Response>;
}

const fieldsOf = (value: unknown): JsonObject => asObject(value) ?? {};

/** Searches the web and reads pages through a tools endpoint. */
export function createWebClient(settings: WebClientSettings): WebClient {
  const { apiKey, headers, fetch: send = fetch } = settings;
  const baseUrl = settings.baseUrl.replace(/\/+$/, '');

  async function post(path: string, body: object, stop?: AbortSignal): Promise<JsonObject> {
    const late = AbortSignal.timeout(timeoutMs);
    const response = await send(baseUrl + path, {
      method: 'POST',
      headers: { 'content-type': 'application/json', authorization: `Bearer ${apiKey}`, ...headers },
      body: JSON.stringify(body),
      signal: stop ? AbortSignal.any([stop, late]) : late,
    });
    if (!response.ok) throw new Error(refusalOf(await response.text()) || `HTTP ${response.status}`);
    return fieldsOf(await response.json());
  }

  return {
    async search(words, wanted = 5, signal) {
      const query = cutText(words.trim(), 128);
      if (!query) return [];
      const { results } = await post('/search', { query, count: Math.min(Math.max(wanted, 1), 10) }, signal);
      return (Array.isArray(results) ? results : []).map(hitOf).filter((hit) => hit.url);
    },
    async fetch(url, signal) {
      const page = await post('/fetch', { url }, signal);
      return { title: textOrEmpty(page.title), content: textOrEmpty(page.content) };
    },
  };
}

function hitOf(entry: unknown): WebSearchHit {
  const result = fieldsOf(entry);
  return {
    title: textOrEmpty(result.title),
    url: textOrEmpty(result.url),
    summary: textOrEmpty(result.summary) || textOrEmpty(result.snippet),
    date: textOrEmpty(result.date) || null,
    site: textOrEmpty(result.site_name) || null,
  };
}

function refusalOf(body: string): string {
  const beginning = cutText(body, 200);
  try {
    const { error, message } = fieldsOf(JSON.parse(body));
    return textOrEmpty(error) || textOrEmpty(fieldsOf(error).message) || textOrEmpty(message) || beginning;
  } catch {
    return beginning;
  }
}
