import { pollUntil } from '../../../common/waiting/poll-until.ts';
import type { NamedPage } from './dev-output.ts';
import { askServer } from './door/ask-server.ts';

const patienceMs = 60_000;
/** A tool may name its page a little later than its address. */
const namingMs = 3000;
const unavailable = 503;

/**
 * The path of a website's front page: the one that its server tells first as its own, else `/`. Where that is missing, it is
 * the first one in the log that is there.
 * Some servers open at once and say "not available yet" until the product is built: nobody should take that for a fault.
 */
export async function findFrontPage(
  port: number,
  pagesInLog: () => NamedPage[],
  signal: AbortSignal,
): Promise<string> {
  const until = AbortSignal.any([signal, AbortSignal.timeout(patienceMs)]);
  const every = { everyMs: 250, signal: until };
  const ask = (path: string) => askServer(port, path, until, 'text/html');
  const home = pagesInLog().find(({ isOwn }) => isOwn)?.path ?? '/';
  const statusWhenBuilt = async () => [(await ask(home))?.status].find((status) => status !== unavailable);
  const pageInLog = async () => {
    for (const path of new Set(pagesInLog().map((page) => page.path))) {
      const answer = await ask(path);
      if (answer?.ok && answer.headers.get('content-type')?.includes('html')) return path;
    }
    return undefined;
  };
  try {
    const status = await pollUntil(statusWhenBuilt, { ...every, timeoutMs: patienceMs });
    return (status === 404 && (await pollUntil(pageInLog, { ...every, timeoutMs: namingMs }))) || home;
  } catch {
    return home; // A page that is unavailable for good is shown as it is.
  }
}
