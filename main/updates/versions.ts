/** By the first three numbers only, as the cloud names its minimum. */
export function isOlderVersion(a: string, b: string): boolean {
  const part = (version: string, index: number) => Number.parseInt(version.split('.')[index] ?? '', 10) || 0;
  const differences = [0, 1, 2].map((index) => part(a, index) - part(b, index));
  return (differences.find((difference) => difference !== 0) ?? 0) < 0;
}

/** Part by part, however many there are; parts that are no numbers are compared as texts. */
export function isNewerVersion(a: string, b: string): boolean {
  const [ours, theirs] = [a.split('.'), b.split('.')];
  for (let index = 0; index < Math.max(ours.length, theirs.length); index += 1) {
    const [one = '', other = ''] = [ours[index], theirs[index]];
    const difference = Number(one) - Number(other);
    if (Number.isNaN(difference) && one !== other) return one > other;
    if (difference) return difference > 0;
  }
  return false;
}

export const releaseNotesText = ({ notes = '' }: { notes?: string }): string | undefined =>
  notes.replace(/<[^>]*>|\r/g, '').trim() || undefined;
