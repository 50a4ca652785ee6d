import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import { fixBranchName } from '../../../shared/fix-branch.ts';
import { readBrief, skipBrief } from '../../agent/brief.ts';
import { clearPublishFix, markPublishFix } from '../../agent/sending/publish-fix.ts';
import { resolveIdleTarget } from '../board/idle-target.ts';
import type { PublishingParts } from '../board/parts.ts';
import { publishText } from '../errors.ts';
import type { ArmGuard } from '../guard/operations.ts';
import { type PublishTarget, resolvePublishTarget } from '../publish-target.ts';
import { writePublishState } from '../state/publish-state.ts';
import { pushExistingFixBranch, pushFixBranchIfChanged } from './push-fixes.ts';

/** The agent mends an app of ours where it stands, and somebody's own code on a branch for them to review. */
export function registerFixOperations(parts: PublishingParts & { armGuard: ArmGuard }): void {
  const { handle, projects, git, creds, armGuard } = parts;

  async function beginFix({ project, source }: PublishTarget, itemId: string): Promise<string> {
    if (source.tova) {
      // Without a brief the turn would begin with questions about the product.
      if (!(await readBrief(project.dir))) await skipBrief(project.dir);
      return '';
    }
    // Before there is a branch, or a look at the board meanwhile would take it for an abandoned one.
    markPublishFix(project.id);
    return git.createFixBranch(project.dir, fixBranchName(new Date(), itemId)).catch((error: unknown) => {
      clearPublishFix(project.id);
      throw error;
    });
  }

  handle(publish.publishFix, async (_page, { projectId, item }) => {
    const target = await resolveIdleTarget(parts, projectId);
    const branch = await beginFix(target, item.id);
    const guard = await armGuard(target.project, item);
    const prompt = publishText(branch ? 'pubf.prompt' : 'pubf.promptTova', {
      title: item.title,
      detail: item.detail ?? '',
      how: item.howTo || '-',
      files: item.files?.join(', ') || '-',
      branch,
    });
    return { branch, prompt: prompt + guard, head: await git.headOid(target.project.dir) };
  });

  handle(publish.publishFixDone, async (_page, { projectId, branch }) => {
    clearPublishFix(projectId);
    const { project } = await resolvePublishTarget(projects, projectId);
    return branch
      ? pushFixBranchIfChanged(parts, project, branch)
      : { branch: '', outcome: 'nochange' as const };
  });

  handle(publish.publishRepush, async (_page, { projectId, branch, token }) => {
    const { project } = await resolveIdleTarget(parts, projectId);
    if (token?.trim()) await creds.set(projectId, token.trim());
    return pushExistingFixBranch(parts, project, branch);
  });

  handle(publish.publishDiscardFix, async (_page, { projectId, branch }) => {
    const { project } = await resolveIdleTarget(parts, projectId);
    await git.deleteFixBranch(project.dir, branch);
    // The name is free again, and the next fix that takes it has not been pushed.
    await writePublishState(project, (state) => ({
      ...state,
      pushed: state.pushed.filter((name) => name !== branch),
    }));
  });
}
