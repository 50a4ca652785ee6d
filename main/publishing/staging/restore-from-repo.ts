import type { CloudPublishSource } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { PublishError } from '../errors.ts';
import { type CreatingParts, createPublishProject } from './create-publish-project.ts';
import type { PublishStaging } from './publish-staging.ts';

/** Brings a product that was connected on another computer onto this one. */
export async function restoreFromRepo(
  parts: CreatingParts,
  staging: PublishStaging,
  name: string,
  { url, branch, appRoot, targets, androidSigning, versionOverride }: CloudPublishSource,
  signal?: AbortSignal,
  token?: string,
): Promise<ProjectRecord> {
  const staged = await staging.prepare({ origin: 'repo', url, branch, token }, parts.log, signal);
  try {
    if (!staged.candidates.some((candidate) => candidate.appRoot === appRoot)) {
      throw new PublishError('pubw.err.appRootGone', { appRoot });
    }
    const project = await createPublishProject(parts, staging, {
      token: staged.token,
      name,
      appRoot,
      targets,
      androidSigning,
    });
    if (!versionOverride) return project;
    return await parts.projects.changeSource(project.id, (source) =>
      source?.kind === 'publish' ? { ...source, versionOverride } : source,
    );
  } finally {
    await staging.discard(staged.token);
  }
}
