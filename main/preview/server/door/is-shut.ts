import { pollUntil } from '../../../../common/waiting/poll-until.ts';

/**
 * Whether a server has its door: one without shows the project's chat there, or a page of its own. Some say that they
 * are ready before they are, so it is asked until it answers.
 */
export async function isShut(port: number, signal: AbortSignal): Promise<boolean | undefined> {
  const ask = () =>
    fetch(`http://localhost:${port}/.velmora/`, { redirect: 'manual', signal }).then(
      async ({ status, body }) => {
        await body?.cancel();
        return status === 403;
      },
      () => undefined,
    );
  return pollUntil(ask, { everyMs: 100, timeoutMs: Number.POSITIVE_INFINITY, signal });
}
