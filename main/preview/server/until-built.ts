import { pollUntil } from '../../../common/waiting/poll-until.ts';
import { askServer } from './door/ask-server.ts';

const patienceMs = 60_000;
const unavailable = 503;

/** Some servers open at once and say "not available yet" until the product is built: nobody should take that for a fault. */
export async function untilBuilt(port: number, signal: AbortSignal): Promise<void> {
  const until = AbortSignal.any([signal, AbortSignal.timeout(patienceMs)]);
  const ask = async () => {
    const answer = await askServer(port, '/', until, 'text/html');
    return (answer && answer.status !== unavailable) || undefined;
  };
  // A page that is unavailable for good is shown as it is.
  await pollUntil(ask, { everyMs: 250, timeoutMs: patienceMs, signal: until }).catch(() => {});
}
