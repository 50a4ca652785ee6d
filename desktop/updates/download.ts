import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { mkdir, open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { renameOver } from '../../common/files/writing/replace-file.ts';
import { type Update, UpdateError } from '../updates.ts';
import { addressIn } from './feed.ts';

interface Download {
  feed: string;
  update: Update;
  folder: string;
  signal: AbortSignal;
  onPercent(percent: number): void;
}

/** Answers the path of an archive that is just what the feed promised; older ones are removed. */
export async function downloadChecked({
  feed,
  update,
  folder,
  signal,
  onPercent,
}: Download): Promise<string> {
  const path = join(folder, update.file);
  if (await isPromised(path, update)) {
    onPercent(100);
    return path;
  }
  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { recursive: true });

  const part = `${path}.part`;
  try {
    const answer = await fetch(addressIn(feed, update.file), { signal });
    if (!answer.ok || !answer.body)
      throw new UpdateError('server', `The update can't be downloaded: ${answer.status}`);
    const hash = createHash('sha512');
    let size = 0;
    let told = -1;
    const file = await open(part, 'w');
    try {
      for await (const bytes of answer.body) {
        size += bytes.length;
        if (size > update.size) break;
        hash.update(bytes);
        await file.writeFile(bytes);
        const percent = Math.floor((size / update.size) * 100);
        if (percent > told) onPercent(percent);
        told = percent;
      }
      await file.sync();
    } finally {
      await file.close();
    }
    if (size !== update.size || hash.digest('base64') !== update.sha512) {
      throw new UpdateError(
        'server',
        'The downloaded update is damaged or not the one that the feed promises',
      );
    }
    await renameOver(part, path);
    return path;
  } catch (error) {
    await rm(part, { force: true });
    // A connection that breaks says no more than "terminated".
    throw error instanceof TypeError
      ? new UpdateError('network', 'The download was cut off', { cause: error })
      : error;
  }
}

/** An earlier run may have downloaded it without coming to install it. */
async function isPromised(path: string, update: Update): Promise<boolean> {
  const hash = createHash('sha512');
  try {
    for await (const bytes of createReadStream(path)) hash.update(bytes);
  } catch {
    return false;
  }
  return hash.digest('base64') === update.sha512;
}
