import type { CloudPublishSource } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { PublishError } from '../errors.ts';
import { type CreatingParts, createPublishProject } from './create-publish-project.ts';
import type { PublishStaging } from './publish-staging.ts';

export interface RepositoryProduct {
  /** A new one when it is missing. */
  id?: string;
  name: string;
  source: CloudPublishSource;
}

/** Brings a product that was connected on another computer onto this one. */
export async function restoreFromRepo(
  parts: CreatingParts,
  staging: PublishStaging,
  { id, name, source }: RepositoryProduct,
  signal?: AbortSignal,
  token?: string,
): Promise<ProjectRecord> {
  const { url, branch, appRoot, targets, androidSigning, versionOverride } = source;
  const staged = await staging.prepare({ origin: 'repo', url, branch, token }, parts.log, signal);
  try {
    if (!staged.candidates.some((candidate) => candidate.appRoot === appRoot)) {
      throw new PublishError('pubw.err.appRootGone', { appRoot });
    }
    const request = { token: staged.token, name, appRoot, targets, androidSigning };
    const project = await createPublishProject(parts, staging, request, id);
    if (!versionOverride) return project;
    return await parts.projects.changeSource(project.id, (source) =>
      source?.kind === 'publish' ? { ...source, versionOverride } : source,
    );
  } finally {
    await staging.discard(staged.token);
  }
}
