import type { AuthSession } from '../account/session.ts';
import { AppError, CloudError } from '../operations/errors.ts';
import { appText } from '../settings/language.ts';
import { downloadArchive, putArchive } from './archives.ts';
import { accountEndpoints } from './endpoints/account.ts';
import { type AnswerShape, completed } from './endpoints/answer-shape.ts';
import { reportEndpoints } from './endpoints/application.ts';
import { appEndpoints } from './endpoints/apps.ts';
import { publishingEndpoints } from './endpoints/publishing.ts';
import { releaseEndpoints } from './endpoints/release.ts';
import type { CloudRequest, CloudRequestInit } from './endpoints/request.ts';
import { storeEndpoints } from './endpoints/stores.ts';
import { syncEndpoints } from './endpoints/sync.ts';
import { taskEndpoints } from './endpoints/tasks.ts';
import { recordedAnswer } from './replay/answer.ts';
import type { ReplayStore } from './replay/store.ts';
import {
  answerOf,
  bearer,
  cloudFailure,
  fetchAnswer,
  fetchWithTimeout,
  jsonHeaders,
  languageHeader,
} from './transfer.ts';

export interface CloudClientOptions {
  session: Pick<AuthSession, 'cloudUrl' | 'accessToken' | 'refresh' | 'state'>;
  /** The application's own. */
  version?: string;
  /** Answers from recordings, for demonstrations with real products that nobody may touch. */
  replay?: ReplayStore | null;
}

export type CloudClient = ReturnType<typeof createCloudClient>;

/** The one way to the platform's cloud. */
export function createCloudClient({ session, version = '', replay = null }: CloudClientOptions) {
  /** Tells later whether whoever is signed in now has left. Until the cloud has told who it is, nobody is known. */
  function watchAsker(): () => boolean {
    const asker = session.state().user?.id;
    return () => Boolean(asker) && session.state().user?.id !== asker;
  }

  /** Sends once more with a renewed token when the cloud no longer takes this one. */
  async function sendSigned(token: string, send: (token: string) => Promise<Response>): Promise<Response> {
    const hasLeft = watchAsker();
    const response = await send(token);
    if (response.status !== 401 || hasLeft()) return response;
    const renewed = await session.refresh();
    if (!renewed) return response;
    await response.body?.cancel();
    return send(renewed.accessToken);
  }

  const request: CloudRequest = async <Answer>(
    path: string,
    init: CloudRequestInit = {},
    shape?: AnswerShape<Answer>,
  ) => {
    const recorded = await recordedAnswer(replay, path, init);
    if (recorded) return recorded.body as Answer;
    const needLogin = () => new CloudError({ status: 401, message: appText('auth.needLogin') });
    const hasLeft = watchAsker();
    const token = await session.accessToken();
    if (!token) throw needLogin();
    const response = await sendSigned(token, (current) => {
      const common = init.body === undefined ? languageHeader() : jsonHeaders();
      const headers = { ...common, ...init.headers, ...bearer(current) };
      return fetchWithTimeout(session.cloudUrl + path, { ...init, headers }, 180_000);
    });
    if (!response.ok) throw await cloudFailure(response);
    const answer = await answerOf<Answer>(response, init.signal);
    // The next person at this computer neither sees it nor takes it for their own.
    if (hasLeft()) throw needLogin();
    const whole = shape ? completed(answer, shape) : answer;
    if (whole === undefined) {
      console.warn(`[cloud] ${path} was answered in an unknown form.`);
      throw new CloudError({ status: 502, message: appText('cloud.serverError', { status: 502 }) }, true);
    }
    return whole as Answer;
  };

  /** For what the cloud also takes from people who are not signed in. */
  async function postFreely(path: string, body: object, timeoutMs: number): Promise<Response> {
    const token = await session.accessToken().catch(() => null);
    const headers = { ...jsonHeaders(), ...(token && bearer(token)) };
    const init = { method: 'POST', headers, body: JSON.stringify(body) };
    return fetchWithTimeout(session.cloudUrl + path, init, timeoutMs);
  }

  return {
    request,
    /** Requests are answered from recordings, so nothing that is shown may be changed. */
    replay,

    /** The transport of model calls: whatever the cloud answers is the model client's to read. */
    llmFetch: (): typeof fetch => async (url, init) => {
      const token = await session.accessToken();
      if (!token) throw new AppError('auth.needLoginForModel');
      return sendSigned(token, (current) => {
        const headers = new Headers(languageHeader());
        new Headers(init?.headers).forEach((value, name) => {
          headers.set(name, value);
        });
        headers.set('authorization', `Bearer ${current}`);
        if (version) headers.set('x-tova-version', version);
        return fetchAnswer(url, { ...init, headers });
      });
    },

    putArchive,
    downloadArchive,

    ...reportEndpoints(postFreely),
    ...accountEndpoints(request),
    ...appEndpoints(request),
    ...publishingEndpoints(request),
    ...storeEndpoints(request),
    ...releaseEndpoints(request),
    ...syncEndpoints(request),
    ...taskEndpoints(request),
  };
}
