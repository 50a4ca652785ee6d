import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import type { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import type { LiveTurn } from '../state/live-turn.ts';
import { toolLabel } from './tool-labels.ts';

/** A model that is at work is heard of more often. */
const silenceMs = 10_000;

/**
 * What the agent is doing right now, or what it waits for. It has no trailing dots, so that it can stand inside a
 * sentence.
 */
export function liveStatusText(
  { turnId, tools, checks, heardAt }: Pick<LiveTurn, 'turnId' | 'tools' | 'checks' | 'heardAt'>,
  t: Translate<MessageKey<typeof workspaceMessages>>,
  now = heardAt,
): string {
  const checking = checks === 'running' ? 'inspect_preview' : undefined;
  const tool = tools.findLast((row) => row.state === 'pending')?.name ?? checking;
  const waitsFor = turnId ? 'live.waitModel' : 'live.waitCloud';
  const doing = checks ? 'live.fixing' : tools.length > 0 ? 'live.nextStep' : 'live.thinking';
  const text = tool
    ? t('live.doing', { action: toolLabel(tool, t) })
    : t(now - heardAt < silenceMs ? doing : waitsFor);
  return text.replace(/[….]+$/, '');
}
