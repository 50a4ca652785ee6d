import { Caret, Icon } from '../../../common/icons/icon.tsx';
import { useT } from '../../../common/language/locale.ts';
import { MenuItem } from '../../../common/menus/menu.tsx';
import { patch } from '../../../common/store.ts';
import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { ToolbarMenu } from '../../preview/toolbar/toolbar-menu.tsx';
import { application } from '../../state/application.ts';
import { dialogs } from '../../state/dialogs.ts';

function openMemory(): void {
  patch(application, { hint: undefined });
  patch(dialogs, { memoryEditor: true });
}

export function AiToolsMenu() {
  const t = useT(goLiveMessages);
  const label = (
    <>
      <Icon name="sparkles" />
      <Caret open />
    </>
  );
  return (
    <ToolbarMenu className="head-more" title={t('golive.aiTools')} label={label} width={240}>
      <MenuItem icon="book" onSelect={openMemory}>
        {t('golive.memory')}
      </MenuItem>
    </ToolbarMenu>
  );
}
