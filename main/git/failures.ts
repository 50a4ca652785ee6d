import { join } from 'node:path';
import { isDiskNearlyFull, saysDiskFull } from '../../common/files/writing/disk-full.ts';
import { AppError, closedFileIn, messageOf, saysForbidden } from '../operations/errors.ts';
import { appText } from '../settings/language.ts';

export type GitFailure = 'err.notSaved' | 'err.rollbackRefused';

/** Says what did not happen and why, in words for the user. */
export async function explained(key: GitFailure, dir: string, cause: unknown): Promise<AppError> {
  return new AppError(key, { reason: await reasonOf(dir, cause) }, { cause });
}

async function reasonOf(dir: string, error: unknown): Promise<string> {
  const message = messageOf(error);
  const file = closedFileIn(message);
  const closed = saysForbidden(message) && (file ?? /'(.+)'/.exec(message)?.[1]);
  if (closed) return appText('err.fileClosed', { path: closed });
  const refused = /invalid path: '(.+)'/.exec(message)?.[1];
  if (refused) return appText('err.fileNameRefused', { path: join(dir, refused) });
  if (/\.git\b.*\.lock\b|index is locked/.test(message)) return appText('err.versionsLocked');
  // Git gives no reason at all for many writes that found no room.
  if (saysDiskFull(error) || (await isDiskNearlyFull(dir))) return appText('err.diskFull');
  if (file) return appText('err.fileInUse', { path: file });
  return message.includes('object not found') ? appText('err.versionLost') : message;
}
