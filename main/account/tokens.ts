/** What keeps a person signed in. */
export interface AuthTokens {
  accessToken: string;
  refreshToken: string;
  /** Unix seconds; 0 when nobody told. */
  expiresAt: number;
  email: string | null;
  userId: string | null;
}

type Owner = Pick<AuthTokens, 'email' | 'userId'>;
const nobody: Owner = { email: null, userId: null };

const asText = (value: unknown): string | null => (typeof value === 'string' && value ? value : null);

function tokensOf(
  accessToken: unknown,
  refreshToken: unknown,
  expiresAt: unknown,
  owner: Owner,
): AuthTokens | undefined {
  const [access, refresh] = [asText(accessToken), asText(refreshToken)];
  return access && refresh
    ? { accessToken: access, refreshToken: refresh, expiresAt: Number(expiresAt) || 0, ...owner }
    : undefined;
}

/** Reads the cloud's answer to a sign-in or a refresh; `owner` counts where the answer names nobody. */
export function readTokens(answer: unknown, owner = nobody): AuthTokens {
  const { access_token, refresh_token, expires_at, user } = (answer ?? {}) as Record<string, unknown>;
  const { id, email } = (user ?? {}) as Record<string, unknown>;
  const tokens = tokensOf(access_token, refresh_token, expires_at, {
    email: asText(email) ?? owner.email,
    userId: asText(id) ?? owner.userId,
  });
  if (!tokens) throw new Error('the cloud answered without tokens');
  return tokens;
}

/** What an address of our scheme asks for: to come forward, or to sign in. `undefined`: neither. */
export function readDeepLink(text: string): 'open' | AuthTokens | undefined {
  const url = URL.parse(text);
  if (url?.protocol !== 'velmora:') return undefined;
  if (url.host === 'open') {
    const bare = ['', '/'].includes(url.pathname) && !url.search && !url.hash && !url.username;
    return bare && !url.password ? 'open' : undefined;
  }
  if (url.host !== 'auth') return undefined;
  const sent = new URLSearchParams(url.hash.slice(1));
  const owner = { email: sent.get('email'), userId: null };
  return tokensOf(sent.get('access_token'), sent.get('refresh_token'), sent.get('expires_at'), owner);
}

/** The sign-in code that the web page offers for copying. */
export function readPastedCode(text: string): AuthTokens | undefined {
  const code = /^TOVA1\.([\w-]+)=*$/.exec(text.trim())?.[1];
  if (!code) return undefined;
  try {
    const { a, r, e, m } = JSON.parse(Buffer.from(code, 'base64url').toString('utf8'));
    return tokensOf(a, r, e, { email: asText(m), userId: null });
  } catch {
    return undefined;
  }
}
