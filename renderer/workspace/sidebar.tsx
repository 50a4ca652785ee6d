import { AccountMenu, type AccountMenuProps } from '../account/account-menu.tsx';
import { BoatSign } from '../common/boat/boat-sign.tsx';
import { useT } from '../common/language/locale.ts';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';

export function Sidebar(account: AccountMenuProps) {
  const t = useT(workspaceMessages);
  return (
    <aside className="sidebar">
      <div className="brand">
        <BoatSign />
        <div>
          <b>{t('sidebar.brand')}</b>
          {t('sidebar.brandSub')}
        </div>
      </div>
      <div className="sidebar-head">
        <h2>{t('sidebar.myProducts')}</h2>
      </div>
      <div className="rows" />
      <div className="sidebar-foot">
        <AccountMenu {...account} />
      </div>
    </aside>
  );
}
