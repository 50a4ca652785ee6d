import './sidebar.css';
import { AccountMenu } from '../../account/account-menu.tsx';
import { BoatSign } from '../../common/boat/boat-sign.tsx';
import { useT } from '../../common/language/locale.ts';
import { useStore } from '../../common/store.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { application } from '../state/application.ts';
import { openLogin } from '../state/dialogs.ts';
import { session } from '../state/session.ts';
import { ProjectRows } from './project-rows.tsx';
import { SeedBanner } from './seed-banner.tsx';

export function Sidebar() {
  const t = useT(workspaceMessages);
  const { auth } = useStore(session);
  const version = useStore(application, ({ appInfo }) => appInfo?.version);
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
      <ProjectRows />
      <div className="sidebar-foot">
        <SeedBanner />
        <AccountMenu auth={auth} version={version} onLogin={openLogin} />
      </div>
    </aside>
  );
}
