import { updateReleaseDraft } from '../../../release/draft/release-draft.ts';
import { velmora } from '../../../ui/bridge.ts';

/** The checkup comes before the first build, when the cloud doesn't know the app yet. */
export const saveToRelease: typeof updateReleaseDraft = async (projectId, update) => {
  await velmora.cloudAppBind(projectId);
  return updateReleaseDraft(projectId, update);
};
