import { createHash, randomBytes, randomInt, randomUUID, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import type { CloudGround } from '../ground.ts';
import { type Call, type Handler, Refusal, type Said } from '../http/router.ts';
import type { Shape } from '../http/shape.ts';
import type { Kept } from '../kept.ts';

export interface User {
  id: string;
  email: string;
  nickname?: string;
  /** The file name of a picture the person chose. */
  avatar?: string;
  password?: { salt: string; hash: string };
  memory?: string;
}

/** Tokens are kept as hashes only: reading the file signs nobody in. */
interface Session {
  user: string;
  access: string;
  accessEnds: number;
  refresh: string;
  refreshEnds: number;
}

/** The form in which the client takes a sign-in. */
export interface Tokens {
  access_token: string;
  refresh_token: string;
  /** Unix seconds. */
  expires_at: number;
  user: { id: string; email: string };
}

const shape: Shape = {
  users: [
    {
      id: 'string',
      email: 'string',
      'nickname?': 'string',
      'avatar?': 'string',
      'password?': { salt: 'string', hash: 'string' },
      'memory?': 'string',
    },
  ],
  sessions: [
    { user: 'string', access: 'string', accessEnds: 'number', refresh: 'string', refreshEnds: 'number' },
  ],
};

const derive = promisify<string, string, number, Buffer>(scrypt);
const hashOf = (secret: string) => createHash('sha256').update(secret).digest('base64url');
const newSecret = () => randomBytes(32).toString('base64url');

/** Who is known to the cloud, and who is signed in. */
export class Accounts {
  readonly #cloud: Pick<CloudGround, 'now' | 'settings' | 'mailbox'>;
  readonly #kept: Kept<{ users: User[]; sessions: Session[] }>;
  readonly #codes = new Map<string, { code: string; ends: number }>();
  readonly #nonces = new Map<string, { user: string; ends: number }>();
  readonly #tickets = new Map<string, { user: string; ends: number }>();

  constructor(cloud: Pick<CloudGround, 'now' | 'settings' | 'mailbox' | 'keep'>) {
    this.#cloud = cloud;
    this.#kept = cloud.keep('accounts', { users: [], sessions: [] }, shape);
  }

  list(): User[] {
    return this.#kept.value.users;
  }

  find(id: string): User | null {
    return this.list().find((user) => user.id === id) ?? null;
  }

  /** The account of an email address; a new address gets one. */
  withEmail(email: string): User {
    const address = cleanEmail(email);
    const known = this.list().find((user) => user.email === address);
    if (known) return known;
    const user: User = { id: randomUUID(), email: address };
    this.#kept.change(({ users }) => users.push(user));
    return user;
  }

  change(user: User, fields: Partial<User>) {
    this.#kept.change(() => Object.assign(user, fields));
  }

  /** Wraps a handler that needs a signed-in person. */
  signedIn = (handler: (call: Call, user: User) => unknown): Handler => {
    return (call) => {
      const user = this.userOf(call);
      if (!user) throw new Refusal(401, texts.signIn);
      return handler(call, user);
    };
  };

  userOf(call: Pick<Call, 'headers'>): User | null {
    const token = /^Bearer (.+)$/i.exec(call.headers.authorization ?? '')?.[1];
    if (!token) return null;
    const access = hashOf(token);
    const session = this.#kept.value.sessions.find((one) => one.access === access);
    return session && session.accessEnds > this.#cloud.now() ? this.find(session.user) : null;
  }

  openSession(user: User): Tokens {
    const { accessTokenMs, refreshTokenMs } = this.#cloud.settings;
    const now = this.#cloud.now();
    const [access, refresh] = [newSecret(), newSecret()];
    const session: Session = {
      user: user.id,
      access: hashOf(access),
      accessEnds: now + accessTokenMs,
      refresh: hashOf(refresh),
      refreshEnds: now + refreshTokenMs,
    };
    this.#kept.change((kept) => {
      const open = kept.sessions.filter((one) => Math.max(one.accessEnds, one.refreshEnds) > now);
      kept.sessions = [...open, session];
    });
    return {
      access_token: access,
      refresh_token: refresh,
      expires_at: Math.floor(session.accessEnds / 1000),
      user: { id: user.id, email: user.email },
    };
  }

  /** The old refresh token stays good for a moment, since a client whose answer got lost asks again. */
  refresh(token: string): Tokens {
    const now = this.#cloud.now();
    const refresh = hashOf(token);
    const session = this.#kept.value.sessions.find((one) => one.refresh === refresh);
    const user = session && session.refreshEnds > now ? this.find(session.user) : null;
    if (!session || !user) throw new Refusal(401, texts.signIn);
    this.#kept.change(() => {
      session.refreshEnds = Math.min(session.refreshEnds, now + this.#cloud.settings.replacedTokenMs);
    });
    return this.openSession(user);
  }

  /** Ends every session of everybody, as a cloud does after a break-in. */
  endSessions() {
    this.#kept.change((kept) => {
      kept.sessions = [];
    });
  }

  sendCode(email: string, said: (code: string) => { subject: string; text: string }) {
    const to = cleanEmail(email);
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    this.#codes.set(to, { code, ends: this.#cloud.now() + this.#cloud.settings.codeMs });
    this.#cloud.mailbox.send({ to, code, ...said(code) });
  }

  redeemCode(email: string, code: string): User {
    const address = cleanEmail(email);
    const sent = this.#codes.get(address);
    if (!sent || sent.code !== code.replace(/\s/g, '') || sent.ends <= this.#cloud.now()) {
      throw new Refusal(400, texts.code);
    }
    this.#codes.delete(address);
    return this.withEmail(address);
  }

  async setPassword(user: User, password: string) {
    if (password.length < 8) throw new Refusal(400, texts.shortPassword);
    const salt = newSecret();
    this.change(user, { password: { salt, hash: await hashPassword(password, salt) } });
  }

  async checkPassword(email: string, password: string): Promise<User> {
    const address = cleanEmail(email);
    const user = this.list().find((one) => one.email === address);
    const { salt, hash } = user?.password ?? { salt: '', hash: '' };
    const given = Buffer.from(await hashPassword(password, salt));
    const stored = Buffer.from(hash);
    if (!user || given.length !== stored.length || !timingSafeEqual(given, stored)) {
      throw new Refusal(400, texts.password);
    }
    return user;
  }

  /** The browser page has signed somebody in for the application that waits with this nonce. */
  completeNonce(nonce: string, user: User) {
    this.#nonces.set(nonce, { user: user.id, ends: this.#cloud.now() + this.#cloud.settings.nonceMs });
  }

  /** Answers once. */
  takeNonce(nonce: string): User | null {
    return this.#take(this.#nonces, nonce);
  }

  /** A one-time ticket that signs a browser in without a question. */
  ticketFor(user: User): string {
    const ticket = newSecret();
    this.#tickets.set(ticket, { user: user.id, ends: this.#cloud.now() + this.#cloud.settings.nonceMs });
    return ticket;
  }

  takeTicket(ticket: string): User | null {
    return this.#take(this.#tickets, ticket);
  }

  #take(waiting: Map<string, { user: string; ends: number }>, key: string): User | null {
    const entry = waiting.get(key);
    waiting.delete(key);
    return entry && entry.ends > this.#cloud.now() ? this.find(entry.user) : null;
  }
}

const hashPassword = async (password: string, salt: string) =>
  (await derive(password, salt, 32)).toString('base64url');

export const isEmail = (text: string): boolean => /^[^\s@]+@[^\s@.]+(\.[^\s@.]+)+$/.test(text);

export function cleanEmail(email: string): string {
  const address = email.trim().toLowerCase();
  if (!isEmail(address)) throw new Refusal(400, texts.email);
  return address;
}

const texts = {
  signIn: {
    zh: '登录已过期，请重新登录',
    en: 'Your sign-in has ended. Sign in again',
    id: 'Sesimu sudah berakhir. Silakan masuk lagi',
  },
  email: {
    zh: '这个邮箱地址不对，检查一下再试',
    en: "This email address isn't complete. Check it and try again",
    id: 'Alamat email ini belum benar. Periksa lalu coba lagi',
  },
  code: {
    zh: '验证码不对或已过期，重新发一个再试',
    en: 'This code is wrong or has expired. Send a new one and try again',
    id: 'Kode ini salah atau sudah kedaluwarsa. Kirim yang baru lalu coba lagi',
  },
  password: {
    zh: '邮箱或密码不对。忘了密码可以用验证码登录',
    en: 'The email or password is wrong. You can also sign in with a code',
    id: 'Email atau kata sandi salah. Kamu juga bisa masuk dengan kode',
  },
  shortPassword: {
    zh: '密码至少要 8 位',
    en: 'The password needs at least 8 characters',
    id: 'Kata sandi minimal 8 karakter',
  },
} satisfies Record<string, Said>;
