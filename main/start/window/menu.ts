import type { MenuItem, WindowCommand } from '../../../desktop/windows.ts';
import { type AppMessageKey, appText } from '../../settings/language.ts';

export interface MenuActions {
  perform(command: WindowCommand): void;
  quit(): void;
  replayOnboarding(): void;
  openProjectsFolder(): void;
  checkUpdates(): void;
}

/** The application's menu, in the language of the start. */
export function applicationMenu(version: string, actions: MenuActions): MenuItem[] {
  const command = (key: AppMessageKey, name: WindowCommand): MenuItem => ({
    label: appText(key),
    run: () => actions.perform(name),
  });
  return [
    { label: appText('menu.file'), items: [{ label: appText('menu.quit'), run: actions.quit }] },
    {
      label: appText('menu.edit'),
      items: [
        command('menu.undo', 'undo'),
        command('menu.redo', 'redo'),
        {},
        command('ctx.cut', 'cut'),
        command('ctx.copy', 'copy'),
        command('ctx.paste', 'paste'),
        command('ctx.selectAll', 'selectAll'),
      ],
    },
    {
      label: appText('menu.view'),
      items: [command('menu.reload', 'reload'), command('menu.fullScreen', 'fullScreen')],
    },
    { label: appText('menu.window'), items: [command('menu.minimise', 'minimise')] },
    {
      label: appText('menu.help'),
      items: [
        { label: appText('menu.replayOnboarding'), run: actions.replayOnboarding },
        { label: appText('menu.openProjectsDir'), run: actions.openProjectsFolder },
        {},
        { label: appText('menu.checkUpdates'), run: actions.checkUpdates },
        { label: appText('menu.version', { version }), enabled: false },
      ],
    },
  ];
}
