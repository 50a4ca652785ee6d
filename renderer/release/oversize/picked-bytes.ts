import type { OversizeItem } from '../../../shared/records/publishing/publishing.ts';

type Sized = Pick<OversizeItem, 'path' | 'bytes'>;

/** What leaving out the picked items saves; one inside a picked folder counts with that folder. */
export function pickedBytes(items: readonly Sized[], picked: readonly string[]): number {
  const chosen = items.filter(({ path }) => picked.includes(path));
  const isInside = ({ path }: Sized) => chosen.some((folder) => path.startsWith(`${folder.path}/`));
  return chosen.filter((item) => !isInside(item)).reduce((sum, { bytes }) => sum + bytes, 0);
}
