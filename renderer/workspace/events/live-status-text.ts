import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import type { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import type { LiveTurn } from '../state/live-turn.ts';
import { toolLabel } from './tool-labels.ts';

/** What the agent is doing right now. It has no trailing dots, so that it can stand inside a sentence. */
export function liveStatusText(
  { tools, verify }: Pick<LiveTurn, 'tools' | 'verify'>,
  t: Translate<MessageKey<typeof workspaceMessages>>,
): string {
  // After a check that has passed comes the next check, not the model.
  const checking = verify?.ok ? 'inspect_preview' : undefined;
  const tool = tools.findLast((row) => row.state === 'pending')?.name ?? checking;
  const between = verify ? 'live.fixing' : tools.length > 0 ? 'live.nextStep' : 'live.thinking';
  const text = tool ? t('live.doing', { action: toolLabel(tool, t) }) : t(between);
  return text.replace(/[….]+$/, '');
}
