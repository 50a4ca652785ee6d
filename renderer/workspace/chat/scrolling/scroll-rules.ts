export interface ScrollMeasures {
  scrollTop: number;
  scrollHeight: number;
  clientHeight: number;
}

const nearBottom = 80;

/**
 * Whether the view follows new output after a scroll. The smallest move upwards lets go:
 * else a streaming reply would pull a slow hand back down in every frame.
 */
export function followsAfterScroll(followed: boolean, lastTop: number, now: ScrollMeasures): boolean {
  const below = now.scrollHeight - now.scrollTop - now.clientHeight;
  if (now.scrollTop < lastTop) return below < 2;
  return followed || (now.scrollTop > lastTop && below < nearBottom);
}

/** The question before or after the current one. From none, up leads to the last and down to the first. */
export function neighbourQuestion(ids: readonly string[], current: string | undefined, up: boolean) {
  const at = current === undefined ? -1 : ids.indexOf(current);
  if (up) return at < 0 ? ids.at(-1) : ids[Math.max(0, at - 1)];
  return ids[Math.min(ids.length - 1, at + 1)];
}
