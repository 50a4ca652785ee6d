import type { ProductGroup } from '../../../../shared/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { Icon } from '../../../common/icons/icon.tsx';
import { useT } from '../../../common/language/locale.ts';
import { MenuItem } from '../../../common/menus/menu.tsx';
import { turnMessages } from '../../../messages/turn/turn-messages.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { useCanEditChat } from '../../conversation/can-edit-chat.ts';
import { askClearChat } from '../../conversation/clear-chat.ts';
import { ToolbarMenu } from '../../preview/toolbar/toolbar-menu.tsx';
import { deleteProjectWithUndo } from '../../products/delete-project.ts';
import { endpointLabelKey } from '../../products/endpoint-kind.ts';
import { useBusy } from '../../state/turns.ts';

/** What can be done with the product as a whole. */
export function ProductMenu({ product, selected }: { product: ProductGroup; selected: ProjectRecord }) {
  const t = useT(workspaceMessages);
  const title = useT(turnMessages)('toolbar.more');
  const busy = useBusy();
  const canEdit = useCanEditChat();
  return (
    <ToolbarMenu className="only product-more" label={<Icon name="more" />} title={title} width={200}>
      {canEdit && (
        <MenuItem
          icon="history"
          title={t('chat.clearTitleHint')}
          disabled={busy}
          onSelect={() => askClearChat(selected)}
        >
          {t('chat.clear')}
        </MenuItem>
      )}
      <MenuItem icon="trash" danger disabled={busy} onSelect={() => deleteProjectWithUndo(selected)}>
        {product.endpoints.length > 1
          ? t('workspace.deleteManagedEndpoint', { endpoint: t(endpointLabelKey(selected)) })
          : t('delete.ok')}
      </MenuItem>
    </ToolbarMenu>
  );
}
