import type { TerminalPermissions } from '../../../shared/bridge/areas/projects.ts';
import { readStored } from '../../ui/hooks/stored.ts';

export const claudePermModes: readonly TerminalPermissions[] = ['ask', 'edits', 'all'];
export const claudePermKey = 'tova.claudePerm';

export function readClaudePerm(): TerminalPermissions {
  const stored = readStored(claudePermKey);
  return claudePermModes.find((mode) => mode === stored) ?? 'edits';
}
