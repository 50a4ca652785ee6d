import type { Desktop, DesktopOptions } from '../system.ts';
import { ScriptedAnswers } from './answers.ts';
import { makeClipboard } from './clipboard.ts';
import { makeDialogs } from './dialogs.ts';
import { openPath, openProgram, openUrl, reveal } from './opening.ts';
import { makeSecretStore } from './secrets.ts';
import { moveToTrash } from './trash.ts';

export function createDesktop({ name, windows, answers, noDialogs }: DesktopOptions): Desktop {
  const { services } = windows;
  return {
    dialogs: makeDialogs(windows, answers ?? (windows.unseen ? new ScriptedAnswers() : undefined), noDialogs),
    secrets: makeSecretStore(name),
    clipboard: makeClipboard(windows),
    openPath,
    openUrl,
    openProgram,
    reveal,
    trash: moveToTrash,
    notify: (note) => services.notify(note),
    userIsAway: () => services.userIsAway(),
  };
}
