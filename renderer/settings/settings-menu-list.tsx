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
  profile?: { label: string; open: () => void };
  deleted?: { count: number; open: () => void };
}

export function SettingsMenuList({ label, profile, deleted, ...entries }: SettingsMenuListProps) {
  const t = useT(workspaceMessages);
  return (
    <div className="menu" role="menu" aria-label={label}>
      {profile && (
        <MenuItem icon="user" onSelect={profile.open}>
          {profile.label}
        </MenuItem>
      )}
      <MenuItem icon="settings" onSelect={entries.onSettings}>
        {t('settings.more')}
      </MenuItem>
      {deleted && (
        <MenuItem icon="trash" end={deleted.count || undefined} onSelect={deleted.open}>
          {t('deleted.menu')}
        </MenuItem>
      )}
      {entries.dashboardUrl && (
        <MenuItem icon="globe" end="↗" onSelect={() => velmora.openConsole('/dashboard')}>
          {t('settings.dashboard')}
        </MenuItem>
      )}
      <MenuItem icon="bulb" onSelect={entries.onReplayOnboarding}>
        {t('sidebar.onboarding')}
      </MenuItem>
      <MenuItem icon="mail" onSelect={entries.onFeedback}>
        {t('feedback.entry')}
      </MenuItem>
    </div>
  );
}
