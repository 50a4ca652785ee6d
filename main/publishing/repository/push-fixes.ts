import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { FixPushResult } from '../../../shared/records/publishing/publish-board.ts';
import { gitFailureText } from '../../git/remote/git-error.ts';
import type { PublishingParts } from '../board/parts.ts';
import { writePublishState } from '../state/publish-state.ts';
import { needsGitToken } from './needs-git-token.ts';

export type FixPushParts = Pick<PublishingParts, 'git' | 'repoToken'>;

export async function fixBranchesWithChanges(git: FixPushParts['git'], dir: string): Promise<string[]> {
  const branches = await git.listFixBranches(dir);
  const changed = await Promise.all(branches.map((branch) => git.isUnmerged(dir, branch).catch(() => false)));
  return branches.filter((_branch, at) => changed[at]);
}

/** After a fix: back to `main`, unless there is no repository to hand the fix to. */
export async function pushFixBranchIfChanged(
  parts: FixPushParts,
  project: ProjectRecord,
  branch: string,
): Promise<FixPushResult> {
  if (await parts.git.dropEmptyFix(project.dir, branch).catch(() => false))
    return { branch, outcome: 'nochange' };
  const hasChanges = (await fixBranchesWithChanges(parts.git, project.dir)).includes(branch);
  const result: FixPushResult = hasChanges
    ? await push(parts, project, branch)
    : { branch, outcome: 'nochange' };
  if (result.outcome !== 'local') {
    await parts.git
      .checkoutMain(project.dir)
      .catch((error: unknown) => console.warn(`[publish] ${project.dir} stays on ${branch}:`, error));
  }
  return result;
}

export async function pushExistingFixBranch(
  parts: FixPushParts,
  project: ProjectRecord,
  branch: string,
): Promise<FixPushResult> {
  const exists = (await parts.git.listFixBranches(project.dir)).includes(branch);
  return exists ? push(parts, project, branch) : { branch, outcome: 'nochange' };
}

async function push(
  { git, repoToken }: FixPushParts,
  project: ProjectRecord,
  branch: string,
): Promise<FixPushResult> {
  if (!project.git) return { branch, outcome: 'local' };
  try {
    await git.pushFixBranch(project.dir, { url: project.git.url, token: await repoToken(project) }, branch);
  } catch (error) {
    const needToken = needsGitToken(error);
    return { branch, outcome: 'failed', error: gitFailureText(error), ...(needToken && { needToken }) };
  }
  await writePublishState(project, (state) => ({ ...state, pushed: [...state.pushed, branch] }));
  return { branch, outcome: 'pushed' };
}
