import { Caret, Icon } from '../../../common/icons/icon.tsx';
import { useT } from '../../../common/language/locale.ts';
import { MenuItem } from '../../../common/menus/menu.tsx';
import { patch } from '../../../common/store.ts';
import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { isIdea } from '../../../new-project/idea/starter.ts';
import { searchIdeas, useCanSearchIdeas } from '../../ideas/idea-search.ts';
import { ToolbarMenu } from '../../preview/toolbar/toolbar-menu.tsx';
import { composerDraft } from '../../sending/composer-draft.ts';
import { application } from '../../state/application.ts';
import { dialogs } from '../../state/dialogs.ts';
import { selectedEndpoint } from '../../state/products.ts';

function openMemory(): void {
  patch(application, { hint: undefined });
  patch(dialogs, { memoryEditor: true });
}

function findRefs(): void {
  const draft = composerDraft.get();
  void searchIdeas(isIdea(draft) ? draft : selectedEndpoint()?.name);
}

export function AiToolsMenu() {
  const t = useT(goLiveMessages);
  const label = (
    <>
      <Icon name="sparkles" />
      <Caret open />
    </>
  );
  const canSearch = useCanSearchIdeas();
  return (
    <ToolbarMenu className="head-more" title={t('golive.aiTools')} label={label} width={240}>
      <MenuItem icon="book" onSelect={openMemory}>
        {t('golive.memory')}
      </MenuItem>
      <MenuItem icon="search" title={t('golive.refsTitle')} disabled={!canSearch} onSelect={findRefs}>
        {t('golive.refs')}
      </MenuItem>
    </ToolbarMenu>
  );
}
