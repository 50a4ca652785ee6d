import { publishSourceOf } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { said } from '../../agent/conversation/notes.ts';
import { mainBranch } from '../../git/branches/names.ts';
import { type GitTarget, normalizeRepoAddress } from '../../git/remote/address.ts';
import { appText } from '../../settings/language.ts';
import type { LinkContext } from './access.ts';
import { meetRepository } from './meet-repository.ts';
import { removeWorkflow } from './publish-on-push.ts';

export interface LinkRequest extends Partial<GitTarget> {
  url: string;
}

/** A repository as it was typed, made ready for use. */
export const targetOf = ({ url, branch, token, withKeys }: LinkRequest): GitTarget => ({
  url: normalizeRepoAddress(url),
  branch: branch?.trim() || mainBranch,
  token: token?.trim() || undefined,
  withKeys,
});

export async function link(
  context: LinkContext,
  project: ProjectRecord,
  request: LinkRequest,
): Promise<string> {
  const { git, creds, projects, access } = context;
  const target = targetOf(request);
  const { url, token } = target;
  await git.saveAll(project.dir, 'save before linking repository');
  const { pushed, branch } = await meetRepository(context, project, target);
  // At no moment may one host's token stand beside another's address.
  await creds.set(project.id, undefined);
  await projects.setGit(project.id, { url, branch });
  await creds.set(project.id, token);
  await access.tellCloud(project);
  return appText(pushed ? 'git.linkedPushed' : 'git.linked');
}

/**
 * Of a repository that the product has left on another computer. The panel then offers the new one, which may take
 * another token.
 */
export async function letGoOfLeft(context: LinkContext, project: ProjectRecord): Promise<ProjectRecord> {
  const { access, creds, projects, hub } = context;
  if (!project.git || publishSourceOf(project)) return project;
  const known = await access.known(project);
  if (!known) return project;
  await creds.set(project.id, undefined);
  await hub.systemNote(project, said('git.moved', { repo: known.repo }), { local: true });
  return projects.setGit(project.id, undefined);
}

/** The agent may be writing meanwhile. */
export async function unlink(context: LinkContext, project: ProjectRecord): Promise<string> {
  const { creds, projects, access } = context;
  if (!project.git) return appText('git.unlinked');
  await removeWorkflow(context, project);
  await creds.set(project.id, undefined);
  await projects.setGit(project.id, undefined);
  access.forget(project);
  await access.tellCloud(project);
  return appText('git.unlinked');
}
