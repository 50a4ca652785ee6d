import { type ChildProcess, spawn } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { win32 } from 'node:path';
import { Readable, Writable } from 'node:stream';
import { endWithUs } from '../../../../common/processes/end-with-us.ts';
import { isProgram } from '../../../../common/processes/is-program.ts';
import { runProgram } from '../../../../common/processes/run-program.ts';
import { after } from '../../../../common/waiting/sleep.ts';
import { findBrowser } from '../../../../desktop/browser/find.ts';
import { linkOverPipes } from '../../../../desktop/browser/link.ts';
import { placeForBrowser } from '../../../../desktop/browser/profiles-folder.ts';
import { asRoot, removeDeadLock } from '../../../../desktop/browser/start.ts';
import type { BrowserLink } from '../../../../desktop/browser-link.ts';
import { hasDisplay } from '../../../../desktop/windows/display.ts';
import { AppError } from '../../../operations/errors.ts';

export const remoteDebuggingPipeFlag = '--remote-debugging-pipe';
const leavingMs = 8000;

export interface Chrome {
  /** Only with `remoteDebuggingPipeFlag`. */
  link?: BrowserLink;
  exited: Promise<void>;
  /** Asks it to leave, so that it saves the sign-in, and insists after a while. Settles when the profile is free. */
  quit(): Promise<void>;
  kill(): void;
}

/** Like a person: on SIGTERM, and on Windows on any signal, it leaves in a hurry, and the newest cookies may be lost. */
function closeWindows(chrome: ChildProcess): void {
  if (process.platform === 'win32') runProgram('taskkill', ['/pid', String(chrome.pid)]).catch(() => {});
  else chrome.kill('SIGINT');
}

/** A start that fails shows as an exit. */
export function spawnChrome(profile: string, flags: string[], address: string): Chrome {
  const program = findChrome();
  const profileFolder = placeForBrowser(profile, program);
  mkdirSync(profileFolder, { recursive: true, mode: 0o700 });
  removeDeadLock(profileFolder);
  const args = [
    `--user-data-dir=${profileFolder}`,
    ...flags,
    '--no-first-run',
    '--no-default-browser-check',
    ...asRoot(),
    ...(hasDisplay() ? [] : ['--headless=new']),
    address,
  ];
  const pipe = flags.includes(remoteDebuggingPipeFlag) ? 'pipe' : 'ignore';
  const child = spawn(program, args, { stdio: ['ignore', 'ignore', 'ignore', pipe, pipe] });
  const exited = new Promise<void>((resolve) =>
    child.on('exit', () => resolve()).on('error', () => resolve()),
  );
  const [, , , toChrome, fromChrome] = child.stdio;
  const link =
    toChrome instanceof Writable && fromChrome instanceof Readable
      ? linkOverPipes(toChrome, fromChrome)
      : undefined;
  // One with a pipe leaves when that closes. A plain one would stay, and keep the profile from the next start.
  if (!link) endWithUs(child);

  return {
    link,
    exited,
    async quit() {
      if (link) link.root.send('Browser.close').catch(() => {});
      else closeWindows(child);
      const stopClock = after(leavingMs, () => child.kill('SIGKILL'));
      await exited;
      stopClock();
    },
    kill: () => void child.kill(),
  };
}

/** Google Chrome; where there is none, the kindred browser that draws our window. */
function findChrome(): string {
  const found = usualPlaces().find(isProgram) ?? findBrowser();
  if (!found) throw new AppError('play.noChrome');
  return found;
}

function usualPlaces(): string[] {
  const { platform, env } = process;
  if (platform === 'darwin') {
    const program = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';
    return [program, `${env.HOME ?? ''}${program}`];
  }
  if (platform !== 'win32') return ['/usr/bin/google-chrome', '/usr/bin/google-chrome-stable'];
  return [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA].flatMap((folder) =>
    folder ? [win32.join(folder, 'Google', 'Chrome', 'Application', 'chrome.exe')] : [],
  );
}
