import './sidebar.css';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { BoatSign } from '../../ui/boat/boat-sign.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { patch, useStore } from '../../ui/store.ts';
import { dialogs } from '../state/dialogs.ts';
import { products, showStart } from '../state/products.ts';
import { ProjectRows } from './project-rows.tsx';
import { SidebarFoot } from './sidebar-foot.tsx';

export function Sidebar() {
  const t = useT(workspaceMessages);
  const isStart = useStore(products, showStart);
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
        {!isStart && (
          <Button
            look="soft"
            size="small"
            icon="plus"
            aria-label={t('sidebar.new')}
            onClick={() => patch(dialogs, { chooser: 'normal' })}
          >
            {t('sidebar.newShort')}
          </Button>
        )}
      </div>
      <ProjectRows />
      <SidebarFoot />
    </aside>
  );
}
