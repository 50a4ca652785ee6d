import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { Git } from '../../git/git.ts';
import { buildCommitMessage } from '../board/commit-counts.ts';
import { recordBuildCommit } from '../state/publish-state.ts';

/**
 * Notes the code that a build was made from. The build calls `save` after each change of its own and before anything
 * slow: a turn that begins meanwhile would take the rest for an edit from outside. While the agent works nothing is
 * saved: its turn does that.
 */
export async function buildWithAlignmentCommit<Build extends { id: string }>(
  git: Pick<Git, 'commitExternalEdits' | 'commitAll' | 'lastCommit'>,
  project: ProjectRecord,
  isBusy: () => boolean,
  runBuild: (save: () => Promise<void>) => Promise<Build>,
): Promise<Build> {
  const { dir } = project;
  if (!isBusy()) {
    await git
      .commitExternalEdits(dir)
      .catch((error: unknown) => console.warn(`[publish] Outside edits of ${dir} are not saved:`, error));
  }
  let sha: string | null = null;
  const build = await runBuild(async () => {
    sha = isBusy() ? null : await git.commitAll(dir, buildCommitMessage);
  });
  if (sha) await recordBuildCommit(project, build.id, await git.lastCommit(dir, sha));
  return build;
}
