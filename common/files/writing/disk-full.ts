import { statfs } from 'node:fs/promises';

/** Read from the words, since an error loses its code on the way from a thread, a library or a program. */
export const saysDiskFull = (error: unknown): boolean =>
  /\b(ENOSPC|EDQUOT)\b|No space left on device|Dis[ck] quota exceeded|not enough space on the disk/i.test(
    String(error),
  );

/** A write that fails gives back what it had taken, so a full disk seldom shows nothing free. */
const fewBytes = 16 * 2 ** 20;

export async function isDiskNearlyFull(path: string): Promise<boolean> {
  const disk = await statfs(path).catch(() => undefined);
  return disk !== undefined && disk.bavail * disk.bsize < fewBytes;
}
