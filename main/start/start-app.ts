import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createApplication } from '../../desktop/application/create-application.ts';
import { ScriptedAnswers } from '../../desktop/system/answers.ts';
import { createDesktop } from '../../desktop/system/create-desktop.ts';
import { createWindows } from '../../desktop/windows/create-windows.ts';
import { appText, loadLanguage } from '../settings/language.ts';
import { DeepLinks } from './deep-links.ts';
import { openMainWindow } from './open-main-window.ts';
import { startServices } from './services.ts';
import type { Shell } from './shell.ts';

export interface StartOptions {
  packaged: boolean;
  /** The program and its arguments that open the application; an address may stand behind them. */
  command: string[];
  /** Runs beside the first loads, once it is certain that this is the only instance. */
  prepare?(userData: string): Promise<void>;
}

/** Starts the application, or hands this start's arguments to the one that runs already. */
export async function startApp({ packaged, command, prepare }: StartOptions): Promise<void> {
  const { env } = process;
  const application = createApplication({
    name: 'Tova',
    version: ownVersion(),
    packaged,
    userData: env.VELMORA_USER_DATA || undefined,
  });
  const { userData } = application.folders;
  const links = new DeepLinks();
  const answers = env.TOVA_DIALOG_ANSWERS ? new ScriptedAnswers(env.TOVA_DIALOG_ANSWERS) : undefined;
  const windows = createWindows({
    profiles: join(userData, 'browser'),
    languages: application.languages(),
    downloads: application.folders.downloads,
    log: (text) => console.log(text),
    answerDialog: answers?.answerPage,
    testPort: !packaged && env.TOVA_TEST_PORT !== undefined,
  });
  const desktop = createDesktop({ name: application.name, windows, answers });
  const shell = { application, windows, desktop, links };
  let activate = () => {};
  try {
    const scripted = Object.keys(env).some((name) => name.startsWith('VELMORA_SMOKE'));
    const onSecondStart = (args: string[]) => {
      activate();
      links.take(args);
    };
    if (!scripted && !(await application.claim(onSecondStart))) process.exit(0);
    links.take(process.argv);
    await Promise.all([
      loadLanguage(userData, () => application.languages()),
      application.registerScheme('velmora', command),
      prepare?.(userData),
    ]);
    const services = await startServices(shell);
    activate = await openMainWindow(shell, services);
  } catch (error) {
    await failedToStart(shell, error);
  }
}

async function failedToStart({ application, desktop }: Shell, error: unknown): Promise<void> {
  console.error('[start]', error);
  const reason = error instanceof Error ? error.message : String(error);
  await desktop.dialogs
    .ask({ kind: 'error', text: appText('err.startFailed', { reason }) })
    .catch((failure: unknown) => console.error('[start] The message could not be shown:', failure));
  application.quit(1);
}

function ownVersion(): string {
  const { version } = JSON.parse(readFileSync(join(import.meta.dirname, '../../package.json'), 'utf8'));
  return String(version);
}
