const near = 36;
const share = 0.996;

/** Whether a picture is essentially one colour. It has four bytes a pixel; every `step`-th pixel is looked at. */
export function isMostlyOneColor(bitmap: Uint8Array, step: number): boolean {
  const samples: number[] = [];
  for (let at = 0; at + 3 < bitmap.length; at += 4 * step) samples.push(at);
  if (samples.length === 0) return true;

  const channel = (at: number) => bitmap[at] ?? 0;
  const bucketOf = (at: number) =>
    ((channel(at) >> 4) << 8) | ((channel(at + 1) >> 4) << 4) | (channel(at + 2) >> 4);
  const counts = new Map<number, number>();
  for (const at of samples) counts.set(bucketOf(at), (counts.get(bucketOf(at)) ?? 0) + 1);
  // Of equally full buckets the one met first.
  const [fullest] = [...counts].reduce((best, bucket) => (bucket[1] > best[1] ? bucket : best));
  const centre = [fullest >> 8, (fullest >> 4) & 15, fullest & 15].map((bits) => bits * 16 + 8);

  const isNear = (at: number) =>
    centre.reduce((sum, value, index) => sum + Math.abs(channel(at + index) - value), 0) <= near;
  return samples.filter(isNear).length >= samples.length * share;
}
