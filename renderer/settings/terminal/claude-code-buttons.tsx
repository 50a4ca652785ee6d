import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { goLiveMessages } from '../../messages/go-live/go-live-messages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { ErrorText } from '../../ui/errors/error-text.tsx';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { currentT, useT } from '../../ui/language/locale.ts';
import { MenuItem } from '../../ui/menus/menu.tsx';
import { confirm } from '../../ui/modal/confirm.tsx';
import { readClaudePerm } from './claude-perm.ts';

async function openInTerminal(projectId: string, fresh: boolean): Promise<void> {
  try {
    await velmora.claudeCodeOpen(projectId, fresh, readClaudePerm());
  } catch (failure) {
    const t = currentT(basicMessages);
    const body = (
      <div className="muted">
        <ErrorText text={friendlyError(failure)} />
      </div>
    );
    await confirm({ title: t('perr.title'), body, ok: t('common.close') });
  }
}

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
      onSelect={() => openInTerminal(projectId, fresh)}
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
