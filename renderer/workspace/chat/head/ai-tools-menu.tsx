import { goLiveMessages } from '../../../messages/go-live/go-live-messages.ts';
import { isIdea } from '../../../new-project/idea/idea.ts';
import { ClaudeCodeButtons } from '../../../settings/terminal/claude-code-buttons.tsx';
import { useClaudeCodeAvail } from '../../../settings/terminal/use-claude-code-avail.ts';
import { Caret, Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { MenuItem } from '../../../ui/menus/menu.tsx';
import { ToolbarMenu } from '../../../ui/menus/toolbar-menu.tsx';
import { patch } from '../../../ui/store.ts';
import { searchIdeas, useCanSearchIdeas } from '../../ideas/idea-search.ts';
import { composerDraft } from '../../sending/composer-draft.ts';
import { application } from '../../state/application.ts';
import { dialogs } from '../../state/dialogs.ts';
import { selectedEndpoint, useSelectedEndpoint } from '../../state/products.ts';
import { useBusy } from '../../state/turns.ts';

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
  const selected = useSelectedEndpoint();
  const busy = useBusy();
  const hasTerminalAgent = useClaudeCodeAvail();
  return (
    <ToolbarMenu className="head-more" title={t('golive.aiTools')} label={label} width={240}>
      <MenuItem icon="book" onSelect={openMemory}>
        {t('golive.memory')}
      </MenuItem>
      <MenuItem icon="search" title={t('golive.refsTitle')} disabled={!canSearch} onSelect={findRefs}>
        {t('golive.refs')}
      </MenuItem>
      {hasTerminalAgent && selected && selected.source?.kind !== 'publish' && (
        <ClaudeCodeButtons projectId={selected.id} busy={busy} />
      )}
    </ToolbarMenu>
  );
}
