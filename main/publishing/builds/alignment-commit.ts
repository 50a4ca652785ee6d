import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { Git } from '../../git/git.ts';
import { buildCommitMessage } from '../board/commit-counts.ts';
import { recordBuildCommit } from '../state/publish-state.ts';

/**
 * Saves what a build changes as a version of its own, and notes that the build was made from it. While the agent
 * works nothing is saved: its turn does that.
 */
export async function buildWithAlignmentCommit<Build extends { id: string }>(
  git: Pick<Git, 'commitExternalEdits' | 'commitAll' | 'lastCommit'>,
  project: ProjectRecord,
  isBusy: () => boolean,
  runBuild: () => Promise<Build>,
): Promise<Build> {
  const { dir } = project;
  if (!isBusy()) {
    await git
      .commitExternalEdits(dir)
      .catch((error: unknown) => console.warn(`[publish] Outside edits of ${dir} are not saved:`, error));
  }
  const save = async () => (isBusy() ? null : git.commitAll(dir, buildCommitMessage));
  const build = await runBuild().catch(async (error: unknown) => {
    await save();
    throw error;
  });
  const sha = await save();
  if (sha) await recordBuildCommit(project, build.id, await git.lastCommit(dir, sha));
  return build;
}
