import { ipcChannels } from './channels.ts';
import { event, request } from './contract.ts';

export const account = {
  authState: request(ipcChannels.authState).answers<unknown>(),
  authLogin: request(ipcChannels.authLogin, (provider: unknown) => provider).answers<unknown>(),
  authLogout: request(ipcChannels.authLogout).answers<unknown>(),
  authPasteCode: request(ipcChannels.authPasteCode, (code: unknown) => code).answers<unknown>(),
  authPasswordLogin: request(ipcChannels.authPasswordLogin, (email: unknown, password: unknown) => ({
    email,
    password,
  })).answers<unknown>(),
  authPasswordSet: request(ipcChannels.authPasswordSet, (password: unknown) => password).answers<unknown>(),
  authOtpSend: request(ipcChannels.authOtpSend, (email: unknown) => email).answers<unknown>(),
  authOtpVerify: request(ipcChannels.authOtpVerify, (email: unknown, token: unknown) => ({
    email,
    token,
  })).answers<unknown>(),
  onAuthChanged: event<unknown>(ipcChannels.authChanged),
  profileGet: request(ipcChannels.profileGet).answers<unknown>(),
  profileUpdate: request(ipcChannels.profileUpdate, (patch: unknown) => patch).answers<unknown>(),
  avatarImage: request(ipcChannels.avatarImage, (url: unknown) => url).answers<unknown>(),
};
