const NEAR = 36;
const SHARE = 0.996;

/** Whether a picture is essentially one colour. It has four bytes a pixel; every `step`-th pixel is looked at. */
export function isMostlyOneColor(bitmap: Uint8Array, step: number): boolean {
  const samples: number[] = [];
  for (let at = 0; at + 3 < bitmap.length; at += 4 * step) samples.push(at);
  if (samples.length === 0) return true;

  const channel = (at: number) => bitmap[at] ?? 0;
  const bucketOf = (at: number) =>
    ((channel(at) >> 4) << 8) | ((channel(at + 1) >> 4) << 4) | (channel(at + 2) >> 4);
  const counts = new Uint32Array(4096);
  for (const at of samples) counts[bucketOf(at)]! += 1;
  const most = counts.reduce((highest, count) => Math.max(highest, count), 0);
  const fullest = bucketOf(samples.find((at) => counts[bucketOf(at)] === most) ?? 0);
  const centre = [fullest >> 8, (fullest >> 4) & 15, fullest & 15].map((bits) => bits * 16 + 8);

  const isNear = (at: number) =>
    centre.reduce((sum, value, index) => sum + Math.abs(channel(at + index) - value), 0) <= NEAR;
  return samples.filter(isNear).length >= samples.length * SHARE;
}
