import type { ReleaseDraft } from '../../../shared/records/release-workflow.ts';
import { velmora } from '../../common/bridge.ts';
import { errorMessageText } from '../../common/errors/friendly-error.ts';

const conflictPattern = /别处更新|409|elsewhere|conflict/i;
const mostTries = 3;

export const loadReleaseDraft = async (projectId: string): Promise<ReleaseDraft> =>
  (await velmora.releaseWorkflow(projectId)).draft;

/** `update` is called again, on the newer draft, when another device has saved in between. */
export async function updateReleaseDraft(
  projectId: string,
  update: (draft: ReleaseDraft) => ReleaseDraft,
): Promise<ReleaseDraft> {
  for (let tries = 1; ; tries++) {
    const { draft, revision } = await velmora.releaseWorkflow(projectId);
    const updated = update(draft);
    try {
      return (await velmora.saveReleaseDraft(projectId, updated, revision, true)).draft;
    } catch (failure) {
      if (tries === mostTries || !conflictPattern.test(errorMessageText(failure))) throw failure;
    }
  }
}
