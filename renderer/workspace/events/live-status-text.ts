import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import type { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import type { LiveTurn } from '../state/live-turn.ts';
import { toolLabel } from './tool-labels.ts';

/** What the agent is doing right now. It has no trailing dots, so that it can stand inside a sentence. */
export function liveStatusText(
  { tools, verify }: Pick<LiveTurn, 'tools' | 'verify'>,
  t: Translate<MessageKey<typeof workspaceMessages>>,
): string {
  const running = tools.findLast((row) => row.state === 'pending');
  const text = running ? t('live.doing', { action: toolLabel(running.name, t) }) : t(between(tools, verify));
  return text.replace(/[….]+$/, '');
}

function between(tools: LiveTurn['tools'], verify: LiveTurn['verify']) {
  // After a check that has passed comes the next check, not the model.
  if (verify) return verify.ok ? 'tool.inspectPreview' : 'live.fixing';
  return tools.length > 0 ? 'live.nextStep' : 'live.thinking';
}
