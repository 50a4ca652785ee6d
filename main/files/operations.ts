import { realpath } from 'node:fs/promises';
import { pathExists } from '../../common/files/walk-files.ts';
import { projects } from '../../shared/bridge/areas/projects.ts';
import { opensHarmlessly } from '../../shared/file-kinds.ts';
import { endpointMode } from '../../shared/products/products.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { invalidRequestError, UserError } from '../operations/errors.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import { appText } from '../settings/language.ts';
import { statProjectFiles } from './project-files.ts';
import { safeProjectPath } from './project-path.ts';

export interface FileOperationOptions {
  handle: RegisterHandler;
  findProject(id: string): Promise<ProjectRecord | undefined>;
  desktop: {
    /** Answers the error's text, empty when the file was opened. */
    openPath(path: string): Promise<string>;
    reveal(path: string): Promise<void>;
    clipboard: { writeFile(path: string): Promise<void> };
  };
}

/** An existing file of the project that the window may work with. */
export async function findProjectFile(project: ProjectRecord | undefined, path: unknown): Promise<string> {
  const file = project && (await safeProjectPath(project.dir, path));
  if (!file || !(await pathExists(file))) throw new UserError(appText('file.missing'));
  return file;
}

/** The model chooses a link's words and its file, so a script or launcher is only shown in its folder. */
const mayOpen = async (file: string) => [file, await realpath(file)].every(opensHarmlessly);

export function registerFileOperations({ handle, findProject, desktop }: FileOperationOptions): void {
  handle(projects.projectFiles, async (_page, { projectId, paths }) => {
    const project = await findProject(projectId);
    if (!project || !Array.isArray(paths)) return [];
    const texts = paths.filter((path) => typeof path === 'string');
    return statProjectFiles(project.dir, texts, endpointMode(project) === 'web');
  });

  handle(projects.projectFileAction, async (_page, { projectId, path, action }) => {
    if (!['reveal', 'open', 'copy'].includes(action)) throw invalidRequestError();
    const file = await findProjectFile(await findProject(projectId), path);
    if (action === 'copy') await desktop.clipboard.writeFile(file);
    else if (action === 'reveal' || !(await mayOpen(file))) await desktop.reveal(file);
    else {
      const failure = await desktop.openPath(file);
      if (failure) throw new UserError(failure);
    }
    return null;
  });
}
