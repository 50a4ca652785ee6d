import { projects } from '../../shared/bridge/areas/projects.ts';
import { endpointMode } from '../../shared/products/products.ts';
import { saveGameTune, tuneFile } from './game-tune.ts';
import { defaultIconDigests, readLaunchFiles } from './launch-files.ts';
import { type FileOperationOptions, findProjectFile } from './operations.ts';
import { safeProjectPath } from './project-path.ts';
import { listSitePages } from './site-pages.ts';

export interface PreviewFileOptions extends Pick<FileOperationOptions, 'handle' | 'findProject'> {
  templateRoot: string;
}

/** What the preview pane reads from a project's files, and writes into them. */
export function registerPreviewFileOperations({
  handle,
  findProject,
  templateRoot,
}: PreviewFileOptions): void {
  handle(projects.sitePages, async (_page, projectId) => {
    const project = await findProject(projectId);
    return project && endpointMode(project) === 'web' ? listSitePages(project.dir) : { pages: [], docs: [] };
  });

  handle(projects.saveGameTune, async (_page, projectId, values) => {
    const project = await findProject(projectId);
    if (!project) return { ok: false, missing: Object.keys(values) };
    return saveGameTune(await findProjectFile(project, tuneFile), values);
  });

  let defaults: ReadonlySet<string> | undefined;
  handle(projects.launchFiles, async (_page, { projectId, paths, root }) => {
    const project = await findProject(projectId);
    const appDir =
      project && (!root || root === '.' ? project.dir : await safeProjectPath(project.dir, root));
    if (!appDir) return null;
    defaults ??= await defaultIconDigests(templateRoot);
    const texts = Array.isArray(paths) ? paths.filter((path) => typeof path === 'string') : [];
    return readLaunchFiles(appDir, texts, defaults);
  });
}
