import { AppError } from '../operations/errors.ts';
import { type ArchiveEntry, PathTooLong, packTarGz } from './tar-gz.ts';

/** As `packTarGz`; a file whose name no archive holds is told in the person's language. */
export const packUpload = (files: readonly ArchiveEntry[]): Promise<Buffer> =>
  packTarGz(files).catch((error: unknown) => {
    throw error instanceof PathTooLong ? new AppError('publish.pathTooLong', { path: error.path }) : error;
  });
