import './chat-head.css';
import { endpointMode, type ProductGroup } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { IconButton } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Avatar, KindTag } from '../../../ui/lists/marks.tsx';
import { useStore } from '../../../ui/store.ts';
import { HeadStatus } from '../../cloud/status/status-marks.tsx';
import { ManageButtons } from '../../manage/manage-buttons.tsx';
import { endpointLabelKey } from '../../products/endpoint-kind.ts';
import { stopTurn } from '../../sending/stop-turn.ts';
import { chat } from '../../state/chat.ts';
import { useSelectedEndpoint, useSelectedProduct } from '../../state/products.ts';
import { useBusy } from '../../state/turns.ts';
import { AiToolsMenu } from './ai-tools-menu.tsx';
import { ProductName } from './product-name.tsx';

export function ChatHead() {
  const t = useT(workspaceMessages);
  const selected = useSelectedEndpoint();
  const product = useSelectedProduct();
  const busy = useBusy();
  const deleting = useStore(chat, (now) => now.deletingMessageId !== undefined);
  return (
    <header className="chat-head" data-mode={selected && endpointMode(selected)}>
      {selected && product ? (
        <ProductTitle product={product} selected={selected} />
      ) : (
        <h2>{t('chat.session')}</h2>
      )}
      {deleting && <SpinnerLine>{t('chat.deleting')}</SpinnerLine>}
      {busy && (
        <IconButton
          icon="square"
          size="small"
          className="stop"
          title={t('common.stop')}
          onClick={() => stopTurn()}
        />
      )}
      {selected && <AiToolsMenu />}
      {selected && <ManageButtons project={selected} />}
      {busy && <i className="wake" />}
    </header>
  );
}

function ProductTitle({ product, selected }: { product: ProductGroup; selected: ProjectRecord }) {
  const t = useT(workspaceMessages);
  const mode = endpointMode(selected);
  const kind = t(endpointLabelKey(selected));
  return (
    <>
      <Avatar name={product.name.trim() || '·'} kind={mode} />
      <div className="title">
        <ProductName product={product} />
        <div className={classes('facts', product.endpoints.length > 1 && `ep-chip ep-${mode}`)} title={kind}>
          <KindTag kind={mode}>{kind}</KindTag>
          <HeadStatus project={selected} />
        </div>
      </div>
    </>
  );
}
