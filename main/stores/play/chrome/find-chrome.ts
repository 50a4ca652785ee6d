import { win32 } from 'node:path';
import { isProgram } from '../../../../common/processes/is-program.ts';
import { findBrowser } from '../../../../desktop/browser/find.ts';
import { AppError } from '../../../operations/errors.ts';

class NoChromeError extends AppError {
  constructor() {
    super('play.noChrome');
  }
}

/** Google Chrome; where there is none, the kindred browser that draws our window. */
export function findChrome(platform = process.platform, env = process.env): string {
  const found = usualPlaces(platform, env).find(isProgram) ?? findBrowser(env, platform);
  if (!found) throw new NoChromeError();
  return found;
}

function usualPlaces(platform: NodeJS.Platform, env: NodeJS.ProcessEnv): string[] {
  if (platform === 'darwin') {
    const program = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';
    return [program, `${env.HOME ?? ''}${program}`];
  }
  if (platform !== 'win32') return ['/usr/bin/google-chrome', '/usr/bin/google-chrome-stable'];
  return [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA].flatMap((folder) =>
    folder ? [win32.join(folder, 'Google', 'Chrome', 'Application', 'chrome.exe')] : [],
  );
}
