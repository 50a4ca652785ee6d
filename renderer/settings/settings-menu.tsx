import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { useT } from '../ui/language/locale.ts';
import { ToolbarMenu } from '../ui/menus/toolbar-menu.tsx';
import { type SettingsEntries, SettingsMenuList } from './settings-menu-list.tsx';

/** The way to the settings while the sidebar is out of sight. */
export function SettingsMenu(entries: SettingsEntries) {
  const title = useT(workspaceMessages)('settings.title');
  const label = <span className="tb-label">{title}</span>;
  return (
    <ToolbarMenu icon="settings" label={label} title={title} role="dialog" width={320}>
      <SettingsMenuList {...entries} label={title} />
    </ToolbarMenu>
  );
}
