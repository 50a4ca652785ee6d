import './account-menu.css';
import { useRef, useState } from 'react';
import type { AuthState } from '../../shared/bridge/account.ts';
import { velmora } from '../common/bridge.ts';
import { Button, LinkButton } from '../common/controls/button.tsx';
import { Icon } from '../common/icons/icon.tsx';
import { useT } from '../common/language/locale.ts';
import { MenuItem, Popover } from '../common/menus/menu.tsx';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { useDeletedCount } from '../trash/use-deleted-count.ts';
import { useProfile } from './profile.ts';
import { markUserLogout } from './session-expiry.ts';
import { UserAvatar } from './user-avatar.tsx';

export interface AccountMenuProps {
  /** Missing until the main process has answered. */
  auth?: AuthState;
  /** The application's version, once known. */
  version?: string;
  onLogin: () => void;
  onTrash: () => void;
}

/** Who is signed in, at the foot of the sidebar, with all that belongs to the account. */
export function AccountMenu({ auth, version, onLogin, onTrash }: AccountMenuProps) {
  const t = useT(workspaceMessages);
  const row = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const deletedCount = useDeletedCount(open);
  const user = auth?.user;
  const profile = useProfile(user?.id);
  const email = user?.email ?? undefined;
  const name = user && (profile?.nickname || email || '…');
  const nameTitle = profile?.nickname ? email : undefined;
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
        data-hint="account"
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
        <div className="menu" role="menu" aria-label={t('sidebar.accountMenu')}>
          <MenuItem
            icon="trash"
            end={deletedCount || undefined}
            onSelect={() => {
              close();
              onTrash();
            }}
          >
            {t('deleted.menu')}
          </MenuItem>
        </div>
        <footer>
          <small>{t('sidebar.version', { v: version ?? '…' })}</small>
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
