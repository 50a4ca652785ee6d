import './account-menu.css';
import { useRef, useState } from 'react';
import type { AuthState } from '../../shared/bridge/areas/account.ts';
import type { UpdaterState } from '../../shared/bridge/areas/app.ts';
import type { UsageSummary } from '../../shared/bridge/areas/cloud.ts';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { type SettingsEntries, SettingsMenuList } from '../settings/settings-menu-list.tsx';
import { UpdateStatus } from '../settings/updates/update-status.tsx';
import { useDeletedCount } from '../trash/use-deleted-count.ts';
import { velmora } from '../ui/bridge.ts';
import { Button, LinkButton } from '../ui/controls/button.tsx';
import { Icon } from '../ui/icons/icon.tsx';
import { formatCompactNumber as compact } from '../ui/labels/numbers.ts';
import { useT } from '../ui/language/locale.ts';
import { Popover } from '../ui/menus/menu.tsx';
import { isProfileUnset, useProfile } from './profile.ts';
import { markUserLogout } from './session-expiry.ts';
import { UserAvatar } from './user-avatar.tsx';

export interface AccountMenuProps extends SettingsEntries {
  /** Missing until the main process has answered. */
  auth?: AuthState;
  /** The application's version, once known. */
  version?: string;
  usage30?: UsageSummary;
  update?: UpdaterState;
  onLogin: () => void;
  onUsage: () => void;
  onProfile: () => void;
  onTrash: () => void;
}

/** Who is signed in, at the foot of the sidebar, with all that belongs to the account. */
export function AccountMenu(props: AccountMenuProps) {
  const { auth, version, usage30, update, onLogin, onUsage, onProfile, onTrash, ...entries } = props;
  const t = useT(workspaceMessages);
  const row = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const deletedCount = useDeletedCount(open);
  const user = auth?.user;
  const profile = useProfile(user?.id);
  const email = user?.email ?? undefined;
  const name = user && (profile?.nickname || email || '…');
  const nameTitle = profile?.nickname ? email : undefined;
  const profileLabel = t(isProfileUnset(profile) ? 'profile.setup' : 'profile.edit');
  const avatar = (size: number) => <UserAvatar profile={profile} email={email} size={size} off={!user} />;

  const close = () => setOpen(false);
  const signOut = () => {
    close();
    markUserLogout();
    velmora.authLogout();
  };
  return (
    <>
      <button
        ref={row}
        type="button"
        className="account"
        aria-label={t('sidebar.accountMenu')}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        {avatar(22)}
        {auth && !user ? (
          <span className="link">{t('common.login')}</span>
        ) : (
          <span className="cut" title={nameTitle}>
            {name}
          </span>
        )}
        <Icon name="updown" />
      </button>
      <Popover
        anchor={row}
        open={open}
        onClose={close}
        width="anchor"
        label={t('sidebar.accountMenu')}
        className="account-menu"
      >
        <header>
          {avatar(32)}
          {user ? (
            <div>
              <b className="cut" title={email}>
                {name}
              </b>
              {profile?.nickname && <small className="cut">{email}</small>}
              <UsageLink
                usage30={usage30}
                onClick={() => {
                  close();
                  onUsage();
                }}
              />
            </div>
          ) : (
            <div>
              <Button
                look="primary"
                size="small"
                onClick={() => {
                  close();
                  onLogin();
                }}
              >
                {t('common.login')}
              </Button>
              <small>
                {t('sidebar.loginHint')}
                {auth?.llmRoute === 'local' && ` · ${t('sidebar.devMode')}`}
              </small>
            </div>
          )}
        </header>
        <SettingsMenuList
          {...entries}
          label={t('sidebar.accountMenu')}
          profile={user ? { label: profileLabel, open: onProfile } : undefined}
          deleted={{ count: deletedCount, open: onTrash }}
        />
        <footer>
          <small>
            {t('sidebar.version', { v: version ?? '…' })}
            <span role="status">
              <UpdateStatus update={update} />
            </span>
          </small>
          {user && (
            <LinkButton look="quiet" onClick={signOut}>
              {t('sidebar.logout')}
            </LinkButton>
          )}
        </footer>
      </Popover>
    </>
  );
}

function UsageLink({ usage30, onClick }: { usage30?: UsageSummary; onClick: () => void }) {
  const t = useT(workspaceMessages);
  const llm = usage30?.llm;
  const title =
    llm &&
    t('sidebar.usage30dTitle', {
      input: compact(llm.input),
      output: compact(llm.output),
      cached: compact(llm.cached),
    });
  return (
    <LinkButton className="small" title={title} onClick={onClick}>
      {t('sidebar.usage30d', { n: usage30 ? compact(usage30.by_kind.llm_tokens ?? 0) : '…' })}&nbsp;›
    </LinkButton>
  );
}
