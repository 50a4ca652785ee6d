import { pollUntil } from '../../../../common/waiting/poll-until.ts';
import { askServer } from './ask-server.ts';

const answers = new Map<number, Shutness>([
  [403, 'shut'],
  [409, 'shared'],
]);

/** With `shared`, another program answers at a second address of the same port. */
export type Shutness = 'shut' | 'open' | 'shared';

/**
 * Whether a server has its door: one without shows the project's chat there, or a page of its own. Some say that they
 * are ready before they are, so it is asked until it answers.
 */
export async function proveShut(port: number, signal: AbortSignal): Promise<Shutness | undefined> {
  const ask = async () => {
    const answer = await askServer(port, '/.velmora/', signal);
    return answer && (answers.get(answer.status) ?? 'open');
  };
  return pollUntil(ask, { everyMs: 100, timeoutMs: Number.POSITIVE_INFINITY, signal });
}
