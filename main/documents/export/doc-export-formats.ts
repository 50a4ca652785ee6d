import { join, parse } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import { isMarkdown, isPage } from '../../../shared/file-kinds.ts';
import type { DocFormat } from '../../../shared/records/project-files.ts';
import { safeProjectPath } from '../../files/project-path.ts';

/** A file of a project; a page may have the Markdown that it was made from. */
export interface ExportSource {
  file: string;
  markdown?: string;
}

/** The Markdown file of the same name beside a page; one that leads out of the project doesn't exist. */
export async function markdownTwin(project: string, path: string): Promise<string | undefined> {
  if (!isPage(path)) return undefined;
  const { dir, name } = parse(path);
  for (const ext of ['.md', '.markdown']) {
    const twin = await safeProjectPath(project, join(dir, name + ext));
    if (twin && (await pathExists(twin))) return twin;
  }
  return undefined;
}

export function docExportFormats({ file, markdown }: ExportSource): DocFormat[] {
  if (isMarkdown(file)) return ['md', 'pdf', 'docx'];
  if (!isPage(file)) return ['original'];
  return markdown ? ['pdf', 'md', 'docx', 'html'] : ['pdf', 'html'];
}
