/*
 * Words the updater's messages through appText and puts them to the person with the desktop's
 * dialogs. The methods return promises, so a caller can wait for the answer, but only offerByHand
 * acts on it.
 */
import type { Desktop } from '../../desktop/system.ts';
import type { UpdaterState } from '../../shared/bridge/areas/app.ts';
import { appText } from '../settings/language.ts';

export type UpdateDialogs = ReturnType<typeof updateDialogs>;

/** What the updater says outside the window. */
export function updateDialogs({ dialogs, openUrl }: Pick<Desktop, 'dialogs' | 'openUrl'>) {
  const inform = (text: string, detail?: string) => dialogs.ask({ kind: 'info', text, detail });
  return {
    upToDate: (version: string) => inform(appText('updater.upToDate', { version })),
    downloading: (version: string) => inform(appText('updater.downloadingBg', { version })),
    downloaded: (version: string) =>
      inform(appText('updater.downloadedMsg', { version }), appText('updater.readyHint')),
    checkFailed: (detail: string) =>
      dialogs.ask({ kind: 'warning', text: appText('updater.checkFailed'), detail }),
    // The state may hold no version yet, hence the empty default; why is the reason shown to the
    // person.
    async offerByHand({ version = '', current, manualUrl }: UpdaterState, why: string): Promise<void> {
      const chosen = await dialogs.ask({
        kind: 'info',
        title: appText('updater.newVersionTitle'),
        text: appText('updater.newVersionMsg', { version, current }),
        detail: appText('updater.cannotAutoInstall', { why }),
        buttons: [appText('updater.goDownload'), appText('updater.later')],
        preset: 0,
      });
      // The answer is the index into buttons: 0 opens the page for a download by hand, 1 leaves
      // everything as it is.
      if (chosen === 0) await openUrl(manualUrl);
    },
  };
}
