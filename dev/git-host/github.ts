import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { text } from 'node:stream/consumers';
import type { HostedRepositories } from './repositories.ts';

interface DeviceLogin {
  userCode: string;
  expiresAt: number;
  /** The account that agreed, or null for a refusal. */
  answer?: string | null;
}

const codeSeconds = 900;

/** What Tova asks of GitHub besides git: signing in with a short code, and the account's repositories. */
export class GithubStandIn {
  readonly #logins = new Map<string, DeviceLogin>();
  readonly #repositories: HostedRepositories;
  readonly #now: () => number;

  constructor(repositories: HostedRepositories, now: () => number) {
    this.#repositories = repositories;
    this.#now = now;
  }

  /** What a person does on the device page: agrees as `login`, or refuses with null. */
  enterCode(userCode: string, login: string | null): void {
    const waiting = this.#logins.values().find((one) => one.userCode === userCode);
    if (!waiting) throw new Error(`Nobody waits with the code ${userCode}`);
    waiting.answer = login;
  }

  async answer(url: URL, request: IncomingMessage): Promise<{ status: number; body: object }> {
    const form = new URLSearchParams(await text(request));
    const asked = `${request.method} ${url.pathname}`;
    if (asked.startsWith('POST') && !form.get('client_id'))
      return { status: 400, body: { error: 'no client_id' } };
    if (asked === 'POST /login/device/code') return { status: 200, body: this.#begin(url) };
    if (asked === 'POST /login/oauth/access_token')
      return { status: 200, body: this.#poll(form.get('device_code')) };
    if (asked.startsWith('GET /repos/')) return this.#record(url.pathname.slice('/repos/'.length));
    const owner = this.#repositories.grantOf(
      request.headers.authorization?.replace('Bearer ', '') ?? '',
    )?.scope;
    if (!owner) return { status: 401, body: { message: 'Bad credentials' } };
    const body = this.#lists(asked, owner, url.origin);
    return body ? { status: 200, body } : { status: 404, body: { message: 'Not Found' } };
  }

  /** As a stranger sees it. */
  #record(name: string) {
    return this.#repositories.has(name) && this.#repositories.isPublic(name)
      ? { status: 200, body: { full_name: name, private: false } }
      : { status: 404, body: { message: 'Not Found' } };
  }

  #begin({ origin }: URL) {
    const deviceCode = randomBytes(20).toString('hex');
    const userCode = randomBytes(4).toString('hex').toUpperCase().replace(/.{4}/, '$&-');
    this.#logins.set(deviceCode, { userCode, expiresAt: this.#now() + codeSeconds * 1000 });
    const page = `${origin}/login/device`;
    return {
      device_code: deviceCode,
      user_code: userCode,
      verification_uri: page,
      expires_in: codeSeconds,
      interval: 1,
    };
  }

  #poll(deviceCode: string | null) {
    const login = this.#logins.get(deviceCode ?? '');
    if (!login) return { error: 'incorrect_device_code' };
    if (login.expiresAt <= this.#now()) return { error: 'expired_token' };
    if (login.answer === undefined) return { error: 'authorization_pending' };
    this.#logins.delete(deviceCode ?? '');
    if (login.answer === null) return { error: 'access_denied' };
    return { access_token: this.#repositories.grant({ scope: login.answer }), token_type: 'bearer' };
  }

  #lists(asked: string, owner: string, origin: string) {
    if (asked === 'GET /user') return { login: owner, avatar_url: `${origin}/${owner}.png` };
    if (asked === 'GET /user/installations') return { installations: [{ id: 1 }] };
    if (asked !== 'GET /user/installations/1/repositories') return undefined;
    const repositories = this.#repositories.ofOwner(owner).map((name) => ({
      full_name: name,
      private: !this.#repositories.isPublic(name),
      default_branch: 'main',
      html_url: `${origin}/${name}`,
      pushed_at: this.#repositories.pushedAt(name).toISOString(),
    }));
    return { repositories };
  }
}
