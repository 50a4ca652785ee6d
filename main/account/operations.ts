import type { SecretStore } from '../../common/files/writing/secret-file.ts';
import { account, type UserProfile } from '../../shared/bridge/areas/account.ts';
import type { CloudClient } from '../cloud/client.ts';
import type { CloudUser } from '../cloud/endpoints/account.ts';
import { AppError } from '../operations/errors.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import type { FetchAvatar } from './avatar.ts';
import type { AuthSession } from './session.ts';

export interface AccountOperations {
  handle: RegisterHandler;
  session: AuthSession;
  cloud: Pick<CloudClient, 'me' | 'updateProfile'>;
  fetchAvatar: FetchAvatar;
  secrets: Pick<SecretStore, 'available'>;
}

export function registerAccountOperations(parts: AccountOperations): void {
  const { handle, session, cloud, fetchAvatar, secrets } = parts;
  const profileOf = async (user: CloudUser): Promise<UserProfile> => ({
    nickname: user.nickname ?? null,
    avatar: await fetchAvatar(user.avatar_url),
    avatarCustom: user.avatar_custom === true,
  });

  handle(account.authState, () => session.state());
  handle(account.authLasts, () => secrets.available());
  handle(account.authLogin, (_page, provider) => session.login(provider));
  handle(account.authLogout, () => session.logout());
  handle(account.authPasswordLogin, async (_page, { email, password }) => {
    await session.loginWithPassword(email, password);
    return session.state();
  });
  handle(account.authPasswordSet, (_page, password) => session.setPassword(password));
  handle(account.authOtpSend, (_page, email) => session.sendOtp(email));
  handle(account.authOtpVerify, async (_page, { email, token }) => {
    await session.verifyOtp(email, token);
    return session.state();
  });
  handle(account.authPasteCode, async (_page, code) => {
    if (!(await session.handlePastedCode(code))) throw new AppError('auth.badPasteCode');
    return session.state();
  });

  handle(account.profileGet, async () => (session.isLoggedIn() ? profileOf(await cloud.me()) : null));
  handle(account.profileUpdate, async (_page, patch) => profileOf(await cloud.updateProfile(patch)));
  handle(account.avatarImage, (_page, address) => fetchAvatar(address));
}
