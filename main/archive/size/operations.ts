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
  /** Keeps what `change` writes from being told as an edit from outside. */
  saving(project: ProjectRecord, change: () => Promise<unknown>): Promise<unknown>;
  /** What the project leaves out has changed. */
  touched(project: ProjectRecord): void;
}

/** The advice after an upload that was too large. */
export function registerOversizeIpc({ handle, git, get, saving, touched }: OversizeOperations): void {
  async function reportOf(project: ProjectRecord | undefined): Promise<OversizeReport | null> {
    const terms = project && oversizeOf(project.id);
    if (!terms) return null;
    const files = await collectPublishFiles(git, project.dir, terms.appRoot);
    return analyseUploadSize(project.dir, files, terms.limit);
  }

  async function afterChange(project: ProjectRecord, change: () => Promise<unknown>) {
    await saving(project, change);
    touched(project);
    return reportOf(project);
  }

  handle(publish.oversizeReport, async (_page, projectId) => reportOf(await get(projectId)));

  handle(publish.oversizeExclude, async (_page, { projectId, paths }) => {
    const project = await get(projectId);
    const report = await reportOf(project);
    const chosen = report?.items.filter((item) => item.canExclude && paths.includes(item.path));
    if (!project || !chosen?.length) return report;
    return afterChange(project, () => addIgnoreLines(project.dir, chosen));
  });

  handle(publish.oversizeRestore, async (_page, { projectId, lines }) => {
    const project = await get(projectId);
    return project ? afterChange(project, () => removeIgnoreLines(project.dir, lines)) : null;
  });
}
