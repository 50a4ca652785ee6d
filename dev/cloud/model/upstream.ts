/** A real model that takes the client's calls. */
export interface ModelSource {
  key: string;
  baseUrl: string;
  /** The model's own ids for those of the platform; `*` is for all others. */
  ids: Record<string, string>;
}

/** The vendor's only model that takes pictures; for the others it puts them into words. */
export const seeingModel = 'deepseek-v4-flash-vision-exp';

const defaultIds = {
  'deepseek-flash': 'deepseek-v4-flash',
  'deepseek-v4-pro': 'deepseek-v4-pro',
  [seeingModel]: seeingModel,
  '*': 'deepseek-v4-flash',
};

/** Reads `DEEPSEEK_API_KEY`, `DEEPSEEK_BASE_URL` and `DEEPSEEK_MODELS` (`id=its id, …`). */
export function modelSourceOf(env: NodeJS.ProcessEnv): ModelSource | null {
  const key = env.DEEPSEEK_API_KEY?.trim();
  if (!key) return null;
  const pairs = (env.DEEPSEEK_MODELS ?? '').split(',').map((pair) => pair.split('=').map((id) => id.trim()));
  const own = pairs.filter((pair): pair is [string, string] => Boolean(pair[0] && pair[1]));
  return {
    key,
    baseUrl: (env.DEEPSEEK_BASE_URL?.trim() || 'https://api.deepseek.com').replace(/\/+$/, ''),
    ids: { ...defaultIds, ...Object.fromEntries(own) },
  };
}

export function askUpstream(
  source: ModelSource,
  body: Record<string, unknown>,
  signal: AbortSignal,
): Promise<Response> {
  const model = String(body.model);
  return fetch(`${source.baseUrl}/chat/completions`, {
    method: 'POST',
    headers: { authorization: `Bearer ${source.key}`, 'content-type': 'application/json' },
    body: JSON.stringify({ ...body, model: source.ids[model] ?? source.ids['*'] ?? model }),
    signal,
  });
}
