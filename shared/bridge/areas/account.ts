import { ipcChannels } from '../channels.ts';
import { event, request } from '../contract.ts';

export interface AuthState {
  /** `id` is empty until the cloud has confirmed the sign-in. */
  user: { id: string; email: string | null } | null;
  cloudUrl: string;
  /** Whose model the agent works with: the account's, one with a key of the person's own, or none. */
  llmRoute: 'cloud' | 'local' | 'none';
}

export interface UserProfile {
  nickname: string | null;
  /** A data address. */
  avatar: string | null;
  /** The person chose the picture themselves. */
  avatarCustom: boolean;
}

export interface ProfilePatch {
  nickname?: string;
  /** A data address, or null to go back to the account's own picture. */
  avatar?: string | null;
}

export const account = {
  authState: request(ipcChannels.authState).answers<AuthState>(),
  /** Whether a sign-in outlives a restart: only a system keyring can keep it. */
  authLasts: request(ipcChannels.authLasts).answers<boolean>(),
  authLogin: request(ipcChannels.authLogin, (provider?: 'google') => provider).answers<void>(),
  authLogout: request(ipcChannels.authLogout).answers<void>(),
  authPasteCode: request(ipcChannels.authPasteCode, (code: string) => code).answers<AuthState>(),
  authPasswordLogin: request(ipcChannels.authPasswordLogin, (email: string, password: string) => ({
    email,
    password,
  })).answers<AuthState>(),
  authPasswordSet: request(ipcChannels.authPasswordSet, (password: string) => password).answers<void>(),
  authOtpSend: request(ipcChannels.authOtpSend, (email: string) => email).answers<void>(),
  authOtpVerify: request(ipcChannels.authOtpVerify, (email: string, token: string) => ({
    email,
    token,
  })).answers<AuthState>(),
  onAuthChanged: event<AuthState>(ipcChannels.authChanged),
  profileGet: request(ipcChannels.profileGet).answers<UserProfile | null>(),
  profileUpdate: request(ipcChannels.profileUpdate, (patch: ProfilePatch) => patch).answers<UserProfile>(),
  /** A data address, or null for an address that holds no avatar. */
  avatarImage: request(ipcChannels.avatarImage, (url: string) => url).answers<string | null>(),
};
