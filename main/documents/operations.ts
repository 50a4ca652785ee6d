import { extname, join } from 'node:path';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import type { Dialogs } from '../../desktop/system.ts';
import { projects } from '../../shared/bridge/areas/projects.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { findProjectFile } from '../files/operations.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import { appText } from '../settings/language.ts';
import type { HiddenPages } from './doc-tool-context.ts';
import { docExportFormats, type ExportSource, markdownTwin } from './export/doc-export-formats.ts';

export interface DocumentOperationOptions {
  handle: RegisterHandler;
  findProject(id: string): Promise<ProjectRecord | undefined>;
  windows: HiddenPages;
  dialogs: Pick<Dialogs, 'save'>;
  downloads: string;
}

/** What the window's file viewer asks for. */
export function registerDocumentOperations({
  handle,
  findProject,
  windows,
  dialogs,
  downloads,
}: DocumentOperationOptions): void {
  async function findSource({ projectId, path }: { projectId: string; path: string }): Promise<ExportSource> {
    const project = await findProject(projectId);
    const file = await findProjectFile(project, path);
    return { file, markdown: project && (await markdownTwin(project.dir, path)) };
  }

  handle(projects.filePreview, async (_page, { projectId, path }) => {
    const { previewFile } = await import('./preview/preview-file.ts');
    return previewFile(await findProjectFile(await findProject(projectId), path));
  });

  handle(projects.docFormats, async (_page, asked) => docExportFormats(await findSource(asked)));

  handle(projects.docExport, async (_page, asked) => {
    const { exportDocument } = await import('./export/export-document.ts');
    const { data, name } = await exportDocument(windows, await findSource(asked), asked.format);
    const ext = extname(name).slice(1);
    const target = await dialogs.save({
      title: appText('file.saveAsTitle'),
      suggested: join(downloads, name),
      filters: ext ? [{ name: ext.toUpperCase(), extensions: [ext] }] : [],
    });
    if (!target) return null;
    await replaceFile(target, data);
    return target;
  });
}
