const askAgainMs = 10_000;

/** Asks until the cloud has finished. Once the view is gone it asks no more, and answers nothing. */
export async function whilePending<Answer extends { status: string }>(
  ask: (isFirst: boolean) => Promise<Answer>,
  isShown: () => boolean,
): Promise<Answer | undefined> {
  let answer = await ask(true);
  while (answer.status === 'pending') {
    await new Promise((resolve) => setTimeout(resolve, askAgainMs));
    if (!isShown()) return undefined;
    answer = await ask(false);
  }
  return answer;
}
