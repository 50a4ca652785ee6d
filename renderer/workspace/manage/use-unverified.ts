import type { ProjectRecord } from '../../../shared/records/project.ts';
import { useStore } from '../../ui/store.ts';
import { chat } from '../state/chat.ts';

/** The agent's last turn for this endpoint ended in an error. */
export const useUnverified = (project: ProjectRecord): boolean =>
  useStore(chat, ({ messages }) => {
    const reply = messages.findLast(
      (one) => one.role === 'assistant' && (one.endpointId ?? project.id) === project.id,
    );
    return reply?.role === 'assistant' && reply.turnOutcome === 'error';
  });
