import type { BrowserSession } from '../browser-link.ts';
import type { WindowsOptions } from '../windows.ts';
import type { OwnServers } from './pages/own-server.ts';

/** `unseen`: there is no screen. */
export type Settings = WindowsOptions & { unseen: boolean; ownServers: OwnServers };

export const unseenFlags = ['--screen-info={1600x1000}'];

/** Whether there is a screen to show windows on. */
export function hasDisplay(): boolean {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  return process.platform !== 'linux' || Boolean(DISPLAY || WAYLAND_DISPLAY);
}

/** Where nobody sees a page, nobody can answer its `alert` either, and it would wait for ever. */
export function answerDialogs(session: BrowserSession, answer: WindowsOptions['answerDialog']): void {
  session.on('Page.javascriptDialogOpening', ({ type, message }) => {
    const given = answer?.(type, message) ?? false;
    const reply = typeof given === 'string' ? { accept: true, promptText: given } : { accept: given };
    session.send('Page.handleJavaScriptDialog', reply).catch(() => {});
  });
}
