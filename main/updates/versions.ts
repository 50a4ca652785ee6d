import { compareVersions } from '../../shared/versions.ts';

/** By the first three numbers only, as the cloud names its minimum. */
export const isOlderVersion = (a: string, b: string): boolean => compareVersions(a, b) < 0;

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
