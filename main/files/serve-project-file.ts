import type { WebAnswer, WebRequest } from '../../desktop/windows.ts';
import { projectFileOrigin } from '../../shared/products/project-file.ts';
import { safeProjectPath } from './project-path.ts';

/** The file behind a loadable address; nothing for any other address. */
function projectFileAt(url: string): { projectId: string; path: string } | undefined {
  try {
    const { origin, pathname } = new URL(url);
    const [, host, projectId, ...path] = pathname.split('/').map(decodeURIComponent);
    const isFile = origin === projectFileOrigin && host === 'p' && projectId;
    return isFile ? { projectId, path: path.join('/') } : undefined;
  } catch {
    return undefined;
  }
}

/** The window may ask for any project's files, a frame only for those of the project whose file it shows. */
function mayAsk({ frame, kind, from }: WebRequest, projectId: string): boolean {
  // Only the window can give a frame its first address.
  const isFirstPage = kind === 'Document' && from === '';
  return frame === 'top' || isFirstPage || projectFileAt(from)?.projectId === projectId;
}

/** Answers a request for a project's file. Whatever is wrong with it, the file is not found. */
export async function serveProjectFile(
  request: WebRequest,
  folderOf: (projectId: string) => Promise<string | undefined>,
): Promise<WebAnswer> {
  const asked = projectFileAt(request.url);
  const folder = asked && mayAsk(request, asked.projectId) && (await folderOf(asked.projectId));
  const file = folder && (await safeProjectPath(folder, asked.path));
  if (!file) return { status: 404, body: 'not found' };
  return { headers: { 'cache-control': 'no-store' }, body: { file } };
}
