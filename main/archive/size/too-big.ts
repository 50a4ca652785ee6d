import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { OversizeItem } from '../../../shared/records/publishing/publishing.ts';
import { formatUploadSize, mebibyte } from '../../../shared/text/format-bytes.ts';
import { AppError } from '../../operations/errors.ts';
import { appText } from '../../settings/language.ts';
import type { ProjectFile } from '../collect-files.ts';
import { analyseUploadSize } from './analyse-upload-size.ts';
import { largestFirst, liesIn } from './oversize-items.ts';

const refused = new Map<string, { limit: number; appRoot?: string }>();

/** The terms of the project's last upload that was too large, until one gets through. */
export const oversizeOf = (projectId: string) => refused.get(projectId);
export const forgetOversize = (projectId: string): void => void refused.delete(projectId);

/** Says what takes the room, and opens the size advice for this project. */
export async function tooBigError(
  key: 'publish.tooBig' | 'sync.tooBig',
  project: Pick<ProjectRecord, 'id' | 'dir'>,
  files: readonly ProjectFile[],
  bytes: number,
  limit: number,
  appRoot?: string,
): Promise<AppError> {
  refused.set(project.id, { limit, appRoot });
  const report = await analyseUploadSize(project.dir, files, limit).catch((error: unknown) => {
    console.warn("[publish] What takes the room couldn't be found:", error);
  });
  const top = threeLargest(report?.items ?? []).map(({ path, dir, bytes }) =>
    appText('oversize.item', { path: dir ? `${path}/` : path, size: formatUploadSize(bytes) }),
  );
  return new AppError(key, {
    mb: (bytes / mebibyte).toFixed(1),
    max: Math.round(limit / mebibyte),
    top: top.join(appText('oversize.listSep')) || '-',
  });
}

function threeLargest(items: OversizeItem[]): OversizeItem[] {
  const picked: OversizeItem[] = [];
  for (const item of largestFirst(items)) {
    if (!picked.some((other) => liesIn(item, other) || liesIn(other, item))) picked.push(item);
  }
  return picked.slice(0, 3);
}
