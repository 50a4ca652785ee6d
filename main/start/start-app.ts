import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createApplication } from '../../desktop/application/create-application.ts';
import { ownProfilesFolder, profilesFolder } from '../../desktop/browser/profiles-folder.ts';
import { ScriptedAnswers } from '../../desktop/system/answers.ts';
import { createDesktop } from '../../desktop/system/create-desktop.ts';
import type { Desktop } from '../../desktop/system.ts';
import { startBehindInstaller } from '../../desktop/updates/install.ts';
import { createWindows } from '../../desktop/windows/create-windows.ts';
import { AppError } from '../operations/errors.ts';
import { appText, loadLanguage } from '../settings/language.ts';
import { WindowTheme } from '../settings/theme.ts';
import { DeepLinks } from './deep-links.ts';
import { isScripted } from './is-scripted.ts';
import type { Shell } from './shell.ts';
import { expectedPage } from './window/first-page.ts';

/** The cloud to speak to, and the desktop as the rooms get it. */
export type Surroundings = Pick<Shell, 'cloudUrl' | 'desktop' | 'stores'>;

export interface StartOptions {
  packaged: boolean;
  /** The program and its arguments that open the application; an address may stand behind them. */
  command: string[];
  /** Runs beside the first loads, once it is certain that this is the only instance. */
  prepare(userData: string, desktop: Desktop): Promise<Surroundings>;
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
    profiles: isScripted() ? await ownProfilesFolder(userData) : profilesFolder(userData),
    languages: application.languages(),
    downloads: application.folders.downloads,
    log: (text) => console.log(text),
    answerDialog: answers?.answerPage,
    testPort: !packaged && env.TOVA_TEST_PORT !== undefined,
  });
  const desktop = createDesktop({
    name: application.name,
    windows,
    answers,
    noDialogs: () => new AppError('err.noDialogs'),
  });
  let activate = async () => {};
  try {
    const onSecondStart = async (args: string[]) => {
      await activate();
      links.take(args);
    };
    if (!isScripted() && !(await application.claim(onSecondStart))) process.exit(0);
    if (packaged && (await startBehindInstaller(application.folders))) process.exit(0);
    links.take(process.argv);
    const [look] = await Promise.all([
      expectedPage(userData, packaged).then((page) => new WindowTheme(userData).look(page)),
      loadLanguage(userData, () => application.languages()),
    ]);
    // The browser takes longest, so all the rest is loaded beside it.
    windows.prepareAppWindow({ title: appText('app.title'), ...look });
    const [surroundings, { startServices }, { openMainWindow }] = await Promise.all([
      prepare(userData, desktop),
      import('./services.ts'),
      import('./window/open-main-window.ts'),
      application.registerScheme('velmora', command),
    ]);
    const shell = { application, windows, ...surroundings };
    const services = await startServices(shell);
    activate = await openMainWindow(shell, services);
    // Not before there is a page: a link that signs in asks on it.
    links.deliverTo(services.account.openLink);
  } catch (error) {
    await failedToStart({ application, windows, desktop }, error);
  }
}

async function failedToStart(
  { application, windows, desktop }: Pick<Shell, 'application' | 'windows' | 'desktop'>,
  error: unknown,
): Promise<void> {
  const text = appText('err.startFailed', { reason: error instanceof Error ? error.message : String(error) });
  console.error(`[start] ${text}`);
  // A fault of the code is found only by its trace.
  if (error instanceof Error && error.name !== 'Error') console.error(error);
  await windows.dropPreparedWindow();
  await desktop.dialogs
    .ask({ kind: 'error', text })
    .catch((failure: unknown) => console.error('[start] The message could not be shown:', failure));
  application.quit(1);
}

function ownVersion(): string {
  const { version } = JSON.parse(readFileSync(join(import.meta.dirname, '../../package.json'), 'utf8'));
  return String(version);
}
