import type { Size } from '../../../desktop/windows.ts';

/** As large as is useful and fits the screen; `forced` of the form `1280x800` sets it exactly. */
export function windowSize(
  workArea: Size,
  forced = process.env.VELMORA_SMOKE_WIN,
): Size & { smallest: Size } {
  const smallest = { width: 1024, height: Math.min(640, workArea.height) };
  const exact = /^(\d+)x(\d+)$/.exec(forced ?? '');
  if (exact) return { width: Number(exact[1]), height: Number(exact[2]), smallest };
  return {
    width: Math.max(smallest.width, Math.min(1440, workArea.width - 40)),
    height: Math.max(smallest.height, Math.min(900, workArea.height - 40)),
    smallest,
  };
}
