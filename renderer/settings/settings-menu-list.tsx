import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { velmora } from '../ui/bridge.ts';
import { useT } from '../ui/language/locale.ts';
import { MenuItem } from '../ui/menus/menu.tsx';

/** What both the account menu and the settings menu lead to. */
export interface SettingsEntries {
  /** Missing while the cloud's address is unknown. */
  dashboardUrl?: string;
  onSettings: () => void;
  onReplayOnboarding: () => void;
  onFeedback: () => void;
}

export interface SettingsMenuListProps extends SettingsEntries {
  label: string;
  onClose: () => void;
  profile?: { label: string; open: () => void };
  deleted?: { count: number; open: () => void };
}

export function SettingsMenuList({ label, onClose, profile, deleted, ...entries }: SettingsMenuListProps) {
  const t = useT(workspaceMessages);
  const closeAnd = (act: () => void) => () => {
    onClose();
    act();
  };
  return (
    <div className="menu" role="menu" aria-label={label}>
      {profile && (
        <MenuItem icon="user" onSelect={closeAnd(profile.open)}>
          {profile.label}
        </MenuItem>
      )}
      <MenuItem icon="settings" onSelect={closeAnd(entries.onSettings)}>
        {t('settings.more')}
      </MenuItem>
      {deleted && (
        <MenuItem icon="trash" end={deleted.count || undefined} onSelect={closeAnd(deleted.open)}>
          {t('deleted.menu')}
        </MenuItem>
      )}
      {entries.dashboardUrl && (
        <MenuItem icon="globe" end="↗" onSelect={closeAnd(() => velmora.openConsole('/dashboard'))}>
          {t('settings.dashboard')}
        </MenuItem>
      )}
      <MenuItem icon="bulb" onSelect={closeAnd(entries.onReplayOnboarding)}>
        {t('sidebar.onboarding')}
      </MenuItem>
      <MenuItem icon="mail" onSelect={closeAnd(entries.onFeedback)}>
        {t('feedback.entry')}
      </MenuItem>
    </div>
  );
}
