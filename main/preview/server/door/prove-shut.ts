import { pollUntil } from '../../../../common/waiting/poll-until.ts';
import { askServer } from './ask-server.ts';

/**
 * Whether a server has its door, and nobody else answers at its port: one without shows the project's chat there, or a
 * page of its own. Some say that they are ready before they are, so it is asked until it answers.
 */
export async function proveShut(port: number, signal: AbortSignal): Promise<boolean> {
  const ask = () => askServer(port, '/.velmora/', signal);
  const answer = await pollUntil(ask, { everyMs: 100, timeoutMs: Number.POSITIVE_INFINITY, signal });
  return answer?.status === 403;
}
