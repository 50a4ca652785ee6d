import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { OversizeReport } from '../../../shared/records/publishing/publishing.ts';
import type { RegisterHandler } from '../../operations/registry.ts';
import { collectPublishFiles, type FileLister } from '../collect-files.ts';
import { addIgnoreLines, removeIgnoreLines } from '../ignore-lines.ts';
import { analyseUploadSize } from './analyse-upload-size.ts';
import { oversizeOf } from './too-big.ts';

export interface OversizeOperations {
  handle: RegisterHandler;
  git: FileLister;
  get(projectId: string): Promise<ProjectRecord | undefined>;
  /** What the project leaves out has changed. */
  touched(project: ProjectRecord): void;
}

/** The advice after an upload that was too large. */
export function registerOversizeIpc({ handle, git, get, touched }: OversizeOperations): void {
  async function reportOf(project: ProjectRecord | undefined): Promise<OversizeReport | null> {
    const terms = project && oversizeOf(project.id);
    if (!terms) return null;
    const files = await collectPublishFiles(git, project.dir, terms.appRoot);
    return analyseUploadSize(project.dir, files, terms.limit);
  }

  handle(publish.oversizeReport, async (_page, projectId) => reportOf(await get(projectId)));

  handle(publish.oversizeExclude, async (_page, { projectId, paths }) => {
    const project = await get(projectId);
    const report = await reportOf(project);
    const chosen = report?.items.filter((item) => item.canExclude && paths.includes(item.path));
    if (!project || !chosen?.length) return report;
    await addIgnoreLines(project.dir, chosen);
    touched(project);
    return reportOf(project);
  });

  handle(publish.oversizeRestore, async (_page, { projectId, lines }) => {
    const project = await get(projectId);
    if (!project) return null;
    await removeIgnoreLines(project.dir, lines);
    touched(project);
    return reportOf(project);
  });
}
