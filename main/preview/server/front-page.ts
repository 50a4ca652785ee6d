import { pollUntil } from '../../../common/waiting/poll-until.ts';
import { askServer } from './door/ask-server.ts';

const patienceMs = 60_000;
/** A tool may name its page a little later than its address. */
const namingMs = 3000;
const unavailable = 503;

/**
 * The path of a website's front page: `/`, or where that is missing, the first one in the server's log that is there.
 * Some servers open at once and say "not available yet" until the product is built: nobody should take that for a fault.
 */
export async function findFrontPage(
  port: number,
  pathsInLog: () => string[],
  signal: AbortSignal,
): Promise<string> {
  const until = AbortSignal.any([signal, AbortSignal.timeout(patienceMs)]);
  const every = { everyMs: 250, signal: until };
  const ask = (path: string) => askServer(port, path, until, 'text/html');
  const statusWhenBuilt = async () => [(await ask('/'))?.status].find((status) => status !== unavailable);
  const pageInLog = async () => {
    for (const path of pathsInLog()) {
      const answer = await ask(path);
      if (answer?.ok && answer.headers.get('content-type')?.includes('html')) return path;
    }
    return undefined;
  };
  try {
    const status = await pollUntil(statusWhenBuilt, { ...every, timeoutMs: patienceMs });
    return (status === 404 && (await pollUntil(pageInLog, { ...every, timeoutMs: namingMs }))) || '/';
  } catch {
    return '/'; // A page that is unavailable for good is shown as it is.
  }
}
