import { randomBytes } from 'node:crypto';
import { SecretFile, type SecretStore } from '../../common/files/writing/secret-file.ts';
import { pollUntil } from '../../common/waiting/poll-until.ts';
import { makeSharedRuns } from '../../common/waiting/queue.ts';
import { sleep as realSleep, type Sleep } from '../../common/waiting/sleep.ts';
import type { AuthState } from '../../shared/bridge/areas/account.ts';
import type { CloudUser } from '../cloud/endpoints/account.ts';
import { signInEndpoints } from '../cloud/endpoints/sign-in.ts';
import { AppError, messageOf } from '../operations/errors.ts';
import { signInFile } from './sign-in-file.ts';
import { type AuthTokens, readDeepLink, readPastedCode, readTokens } from './tokens.ts';

export interface AuthSessionOptions {
  userData: string;
  /** Without a last slash. */
  cloudUrl: string;
  /** The person has a model key of their own. */
  hasLocalKey: boolean;
  secrets: SecretStore;
  /** Opens an address in the system's browser. */
  openUrl(url: string): Promise<void>;
  /** Asks whether a link that nobody waited for may sign in this account. */
  confirmAccount(email: string): Promise<boolean>;
  now?: () => number;
  sleep?: Sleep;
}

const pollEveryMs = 2_000;
const browserSignInMs = 10 * 60_000;
/** A token that ends this soon is renewed before it is used. */
const spareMs = 60_000;

/** Who is signed in, kept over restarts in the system's safe. */
export class AuthSession {
  readonly cloudUrl: string;
  readonly hasLocalKey: boolean;
  readonly #cloud: ReturnType<typeof signInEndpoints>;
  readonly #file: SecretFile<AuthTokens>;
  readonly #openUrl: AuthSessionOptions['openUrl'];
  readonly #confirmAccount: AuthSessionOptions['confirmAccount'];
  readonly #now: () => number;
  readonly #sleep: Sleep;
  readonly #listeners = new Set<(state: AuthState) => void>();
  readonly #oneRefresh = makeSharedRuns<AuthTokens | null>();
  #tokens: AuthTokens | undefined;
  #browserSignIn: { stop: AbortController; ends: number } | undefined;

  constructor(options: AuthSessionOptions) {
    this.cloudUrl = options.cloudUrl;
    this.hasLocalKey = options.hasLocalKey;
    this.#cloud = signInEndpoints(options.cloudUrl);
    this.#file = new SecretFile(signInFile(options.userData), options.secrets);
    this.#openUrl = options.openUrl;
    this.#confirmAccount = options.confirmAccount;
    this.#now = options.now ?? Date.now;
    this.#sleep = options.sleep ?? realSleep;
  }

  async init(): Promise<void> {
    const kept = await this.#file.read().catch((error: unknown) => {
      console.warn("[auth] The kept sign-in can't be read:", messageOf(error));
      return undefined;
    });
    if (typeof kept?.accessToken === 'string' && typeof kept.refreshToken === 'string') this.#tokens = kept;
  }

  state(): AuthState {
    const user = this.#tokens ? { id: this.#tokens.userId ?? '', email: this.#tokens.email } : null;
    return { user, cloudUrl: this.cloudUrl, llmRoute: this.#llmRoute() };
  }

  #llmRoute(): AuthState['llmRoute'] {
    if (this.#tokens && process.env.VELMORA_LLM !== 'local') return 'cloud';
    return this.hasLocalKey ? 'local' : 'none';
  }

  isLoggedIn(): boolean {
    return this.#tokens !== undefined;
  }

  /** A sign-in that was begun here goes on in the browser. */
  get awaitsBrowser(): boolean {
    return this.#browserSignIn !== undefined && this.#now() < this.#browserSignIn.ends;
  }

  onChange(listener: (state: AuthState) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  notify(): void {
    const state = this.state();
    for (const listener of this.#listeners) listener(state);
  }

  /** Opens the sign-in page in the browser and waits for it in the background. */
  async login(provider?: string): Promise<void> {
    const nonce = randomBytes(36).toString('base64url');
    if (!this.#tokens) void this.#awaitBrowser(nonce);
    await this.#openUrl(this.#cloud.browserPage(nonce, provider));
  }

  async #awaitBrowser(nonce: string): Promise<void> {
    this.#browserSignIn?.stop.abort();
    const waiting = { stop: new AbortController(), ends: this.#now() + browserSignInMs };
    const { signal } = waiting.stop;
    this.#browserSignIn = waiting;
    const ask = async () => {
      const answer = await this.#cloud.browserTokens(nonce, signal);
      return answer === undefined ? undefined : readTokens(answer);
    };
    const tokens = await pollUntil(() => ask().catch(() => undefined), {
      everyMs: pollEveryMs,
      timeoutMs: browserSignInMs,
      signal,
      now: this.#now,
      sleep: this.#sleep,
    }).catch(() => undefined);
    if (this.#browserSignIn !== waiting) return;
    this.#browserSignIn = undefined;
    if (tokens) await this.setTokens(tokens);
  }

  /**
   * True when the address was ours to follow. Anybody can write a link that signs in, and whoever is signed in gets the
   * projects of this computer: unless a sign-in begun here is waiting for it, the person is asked.
   */
  async handleDeepLink(url: string): Promise<boolean> {
    const link = readDeepLink(url);
    if (!link || link === 'open') return link === 'open';
    if (!this.awaitsBrowser) {
      const user = await this.#ownerOf(link);
      if (!user) return false;
      if (user.id === this.#tokens?.userId) return true;
      if (!(await this.#confirmAccount(user.email || user.id))) return false;
    }
    await this.setTokens(link);
    return true;
  }

  async handlePastedCode(text: string): Promise<boolean> {
    const tokens = readPastedCode(text);
    if (tokens) await this.setTokens(tokens);
    return tokens !== undefined;
  }

  async sendOtp(email: string): Promise<void> {
    await this.#cloud.sendOtp(email);
  }

  async verifyOtp(email: string, code: string): Promise<void> {
    await this.setTokens(readTokens(await this.#cloud.verifyOtp(email, code), { email, userId: null }));
  }

  async loginWithPassword(email: string, password: string): Promise<void> {
    const answer = await this.#cloud.loginWithPassword(email, password);
    await this.setTokens(readTokens(answer, { email, userId: null }));
  }

  async setPassword(password: string): Promise<void> {
    const token = await this.accessToken();
    if (!token) throw new AppError('auth.verifyEmailFirst');
    await this.#cloud.setPassword(token, password);
  }

  /** Nothing is sent to the cloud. Fails when the kept sign-in can't be removed, since it would come back. */
  async logout(): Promise<void> {
    const removed = this.#store(undefined);
    this.notify();
    await removed;
  }

  /** Signs in with these tokens; what the cloud knows about their owner completes them. */
  async setTokens(tokens: AuthTokens): Promise<void> {
    this.#browserSignIn?.stop.abort();
    this.#browserSignIn = undefined;
    await this.#keep(tokens);
    const user = await this.#ownerOf(tokens);
    if (!this.#tokens) return;
    if (user && this.#holds(tokens))
      await this.#keep({ ...this.#tokens, userId: user.id, email: user.email ?? this.#tokens.email });
    // Also when the tokens were renewed meanwhile, since a renewal tells nobody.
    this.notify();
  }

  fetchMe(token: string): Promise<CloudUser> {
    return this.#cloud.me(token);
  }

  async #ownerOf({ accessToken }: AuthTokens): Promise<CloudUser | undefined> {
    return this.fetchMe(accessToken).catch((error: unknown) => {
      console.warn("[auth] The cloud didn't tell whose sign-in this is:", messageOf(error));
      return undefined;
    });
  }

  /** A token that the cloud takes now, or null when nobody is signed in. */
  async accessToken(): Promise<string | null> {
    if (!this.#tokens) return null;
    if (this.#lasts(spareMs)) return this.#tokens.accessToken;
    const renewed = await this.refresh();
    if (renewed) return renewed.accessToken;
    if (!this.isLoggedIn()) return null;
    if (this.#lasts(0)) return this.#tokens.accessToken;
    throw new AppError('auth.cloudUnreachable');
  }

  #lasts(ms: number): boolean {
    return (this.#tokens?.expiresAt ?? 0) * 1000 > this.#now() + ms;
  }

  /** New tokens, or null when there are none; only the cloud's clear refusal signs out. */
  async refresh(): Promise<AuthTokens | null> {
    const held = this.#tokens;
    return held ? this.#oneRefresh(held.refreshToken, () => this.#renew(held)) : null;
  }

  async #renew(held: AuthTokens): Promise<AuthTokens | null> {
    try {
      const response = await this.#sendRefresh(held.refreshToken);
      if ([400, 401, 403].includes(response.status)) {
        console.warn(`[auth] The sign-in has ended (${response.status})`);
        if (this.#holds(held)) {
          await this.#keep(undefined);
          this.notify();
        }
        return null;
      }
      if (!response.ok) throw new Error(`status ${response.status}`);
      const renewed = readTokens(await response.json(), held);
      if (!this.#holds(held)) return null;
      await this.#keep(renewed);
      return renewed;
    } catch (error) {
      console.warn("[auth] The sign-in couldn't be renewed:", messageOf(error));
      return null;
    }
  }

  /** Asked twice: the cloud may have answered while the connection broke. */
  async #sendRefresh(refreshToken: string): Promise<Response> {
    return this.#cloud.refresh(refreshToken).catch(async () => {
      await this.#sleep(1_500);
      return this.#cloud.refresh(refreshToken);
    });
  }

  /** Meanwhile the person may have signed out or in anew; then an outcome no longer concerns the session. */
  #holds({ refreshToken }: AuthTokens): boolean {
    return this.#tokens?.refreshToken === refreshToken;
  }

  /** The tokens count at once; when they can't be kept, the sign-in ends with the application. */
  async #keep(tokens: AuthTokens | undefined): Promise<void> {
    await this.#store(tokens).catch((error: unknown) => {
      console.warn("[auth] The sign-in couldn't be kept:", messageOf(error));
    });
  }

  #store(tokens: AuthTokens | undefined): Promise<void> {
    this.#tokens = tokens;
    return this.#file.write(tokens);
  }
}
