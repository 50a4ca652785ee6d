import { stat } from 'node:fs/promises';
import { relative, sep } from 'node:path';
import type { ProjectFileInfo } from '../../shared/records/project-files.ts';
import { safeProjectPath } from './project-path.ts';

const mostFiles = 12;

/** Facts about the files that the chat mentions; those that are not there are left out. */
export async function statProjectFiles(
  project: string,
  paths: readonly string[],
  isWebProject: boolean,
): Promise<ProjectFileInfo[]> {
  const asked = [...new Set(paths)].slice(0, mostFiles);
  const infos = await Promise.all(asked.map((path) => infoOf(project, path, isWebProject)));
  return infos.filter((info) => info !== undefined);
}

async function infoOf(project: string, path: string, isWebProject: boolean) {
  const file = await safeProjectPath(project, path);
  if (!file) return undefined;
  const state = await stat(file).catch(() => undefined);
  if (!state?.isFile()) return undefined;
  const clean = relative(project, file).split(sep).join('/');
  const online = isWebProject && clean.startsWith('public/') ? clean.slice('public/'.length) : null;
  return { path: clean, size: state.size, online };
}
