/** How a preview's server answers, without the page itself; nothing while it doesn't answer. */
export const askServer = (
  port: number | string,
  path: string,
  signal: AbortSignal,
  accept = '*/*',
): Promise<Response | undefined> =>
  fetch(`http://localhost:${port}${path}`, { headers: { accept }, redirect: 'manual', signal }).then(
    async (answer) => {
      await answer.body?.cancel();
      return answer;
    },
    () => undefined,
  );
