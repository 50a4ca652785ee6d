/** How much of the boat stands at that percentage of the work. */
export function hullShares(percent: number) {
  const between = (from: number, to: number) => Math.min(1, Math.max(0, (percent - from) / (to - from)));
  return { frames: between(0, 25), planks: between(25, 85), paint: between(85, 95), sail: between(95, 100) };
}
