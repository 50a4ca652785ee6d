import { localeTags } from '../../shared/messages/languages.ts';
import { mebibyte } from '../../shared/text/format-bytes.ts';
import { AppError, CloudError, isForUser } from '../operations/errors.ts';
import { appText, currentLocale } from '../settings/language.ts';

/** No call of the cloud answers nearly as much, nor does a model or a repository's list of branches. */
const largestAnswer = 64 * mebibyte;

/** The answer, which fails when it is longer: one that never ends would fill the memory. */
export function atMost(bytes: number, answer: Response): Response {
  let left = bytes;
  const counted = new TransformStream<Uint8Array, Uint8Array>({
    transform(part, controller) {
      left -= part.length;
      if (left < 0) throw new AppError('cloud.answerTooLong');
      controller.enqueue(part);
    },
  });
  return new Response(answer.body?.pipeThrough(counted), answer);
}

/** `fetch` for all that the cloud and the hosts of repositories answer. */
export const fetchAnswer: typeof fetch = async (url, init) => atMost(largestAnswer, await fetch(url, init));

/** Fetches with a time limit, unless the caller brings a signal of their own or sends a stream. */
export function fetchWithTimeout(url: string, init: RequestInit = {}, timeoutMs = 30_000): Promise<Response> {
  const limited = !init.signal && (init.body == null || typeof init.body === 'string');
  const signal = limited ? AbortSignal.timeout(timeoutMs) : init.signal;
  return reached(fetchAnswer(url, { ...init, signal }), init.signal);
}

/** Tells a broken transfer in the user's words; only a stop by the caller stays what it is. */
export async function reached<T>(transfer: Promise<T>, stopped?: AbortSignal | null): Promise<T> {
  try {
    return await transfer;
  } catch (error) {
    if (stopped?.aborted && error instanceof Error && error.name === 'AbortError') throw error;
    if (isForUser(error)) throw error;
    throw new AppError('net.unreachable');
  }
}

/** The JSON of a good answer. Anything else is a fault of the cloud and not of the network. */
export async function answerOf<Answer>(response: Response, stopped?: AbortSignal | null): Promise<Answer> {
  return JSON.parse(await reached(response.text(), stopped));
}

/** The cloud answers in the language of the interface. */
export const languageHeader = () => ({ 'accept-language': localeTags[currentLocale()] });
export const jsonHeaders = () => ({ ...languageHeader(), 'content-type': 'application/json' });
export const bearer = (token: string) => ({ authorization: `Bearer ${token}` });

interface Refused {
  error?: string | { message?: string };
  code?: string;
  data?: unknown;
}

/** What a refusal says: the cloud's own words, else ours. */
export async function cloudFailure(
  response: Response,
  fallback = statusText(response.status),
): Promise<CloudError> {
  const body: Refused | null = await response.json().catch(() => null);
  const said = typeof body?.error === 'string' ? body.error : body?.error?.message;
  return new CloudError(
    { status: response.status, message: said || fallback, code: body?.code, data: body?.data },
    !said,
  );
}

const statusText = (status: number) =>
  appText(status >= 500 ? 'cloud.serverError' : 'cloud.httpError', { status });
