import { goLiveMessages } from '../../messages/go-live/go-live-messages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { tellFailure } from '../../publishing/board/tell-failure.tsx';
import { velmora } from '../../ui/bridge.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { useT } from '../../ui/language/locale.ts';
import { MenuItem } from '../../ui/menus/menu.tsx';
import { readClaudePerm } from './claude-perm.ts';

/** The entries of a menu that hand a project to the terminal agent. */
export function ClaudeCodeButtons({ projectId, busy }: { projectId: string; busy: boolean }) {
  const t = useT(workspaceMessages);
  const label = useT(goLiveMessages)('golive.claudeCode');
  const hasSession = useLoaded(projectId, () => velmora.claudeCodeHasSession(projectId)).value;
  const entry = (fresh: boolean, how?: string) => (
    <MenuItem
      icon="terminal"
      title={t(busy ? 'cc.busy' : 'cc.title')}
      disabled={busy}
      onSelect={() => velmora.claudeCodeOpen(projectId, fresh, readClaudePerm()).catch(tellFailure)}
    >
      {how ? `${label} · ${how}` : label}
    </MenuItem>
  );
  return (
    <>
      {entry(false, hasSession ? t('cc.askContinue') : undefined)}
      {hasSession && entry(true, t('cc.askNew'))}
    </>
  );
}
