import type { UserModelMessage } from 'ai';
import type { SteerMessage } from '../turn-result.ts';

/** What the person has said while the agent works, as one message. */
export function steeringMessage(said: SteerMessage[]): UserModelMessage {
  const texts = said.map(({ text }) => text).join('\n');
  return {
    role: 'user',
    content: `【用户在你干活时补充】${texts}\n\n先读完再继续:和你正在做的冲突时以这条为准,已经做完的部分按需调整;一两句话回应一下再接着干,不要从头再来。`,
  };
}
