import { type AppMessageKey, appText } from '../../settings/language.ts';
import {
  answerOf,
  bearer,
  cloudFailure,
  fetchAnswer,
  fetchWithTimeout,
  jsonHeaders,
  languageHeader,
} from '../transfer.ts';
import type { CloudUser } from './account.ts';

/** All that is asked on the way to a session; the tokens come as the cloud sends them. */
export function signInEndpoints(cloudUrl: string) {
  const send = (path: string, body: object, headers = {}, timeoutMs?: number) => {
    const init = { method: 'POST', headers: { ...jsonHeaders(), ...headers }, body: JSON.stringify(body) };
    return fetchWithTimeout(cloudUrl + path, init, timeoutMs);
  };
  const post = async (path: string, body: object, failed: AppMessageKey, headers = {}): Promise<unknown> => {
    const response = await send(path, body, headers);
    if (!response.ok) throw await cloudFailure(response, `${appText(failed)} (${response.status})`);
    return answerOf(response);
  };

  return {
    /** The page of the system's browser on which a person signs in the application that knows the nonce. */
    browserPage: (nonce: string, provider?: string) =>
      `${cloudUrl}/auth/desktop?${new URLSearchParams({ nonce, ...(provider && { provider }) })}`,
    /** The tokens once that page was signed in, nothing before. */
    async browserTokens(nonce: string, stop: AbortSignal): Promise<unknown> {
      const url = `${cloudUrl}/api/auth/desktop-login?${new URLSearchParams({ nonce })}`;
      const response = await fetchAnswer(url, {
        signal: AbortSignal.any([stop, AbortSignal.timeout(8_000)]),
      });
      if (response.status === 200) return response.json();
      await response.body?.cancel();
      return undefined;
    },

    sendOtp: (email: string) => post('/api/auth/otp/send', { email }, 'auth.otpSendFailed'),
    verifyOtp: (email: string, code: string) =>
      post('/api/auth/otp/verify', { email, token: code }, 'auth.otpInvalid'),
    loginWithPassword: (email: string, password: string) =>
      post('/api/auth/password/login', { email, password }, 'auth.loginFailed'),
    setPassword: (token: string, password: string) =>
      post('/api/auth/password/set', { password }, 'auth.setPasswordFailed', bearer(token)),
    /** Its status tells whether the session has ended. */
    refresh: (refreshToken: string) => send('/api/auth/refresh', { refresh_token: refreshToken }, {}, 15_000),

    async me(token: string): Promise<CloudUser> {
      const headers = { ...languageHeader(), ...bearer(token) };
      const response = await fetchWithTimeout(`${cloudUrl}/api/me`, { headers });
      if (!response.ok) throw new Error(`me ${response.status}`);
      return answerOf(response);
    },
  };
}
