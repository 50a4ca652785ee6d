import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import type { TurnScenario } from '../../../shared/records/session-event.ts';

/** As our buttons say it, and people. */
const continues =
  /^(?:模型连接恢复后)?(?:继续|接着)|^(?:continue|go on|carry on|lanjut(?:kan)?|teruskan)(?![\w-])/i;

/**
 * What the last turn was to be, when it was cut short and the person wants it to go on: the words alone would make
 * a small change of a first version, and of a repair one that needn't prove itself.
 */
export function continuedScenario(messages: readonly ChatMessage[], words: string): TurnScenario | undefined {
  const last = messages.findLast((message) => message.role === 'assistant');
  return continues.test(words.trim()) ? last?.unfinished : undefined;
}
