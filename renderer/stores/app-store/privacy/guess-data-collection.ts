import type { ReleaseContent } from '../../../../shared/records/publishing/release-workflow.ts';
import { collectedDataDetails } from '../../../release/draft/content-defaults.ts';
import type { ReleaseT } from '../../../release/release-words.ts';
import { velmora } from '../../../ui/bridge.ts';

/** A rough answer from the app's features. In an app that was made elsewhere, finding none proves nothing. */
export async function guessDataCollection(
  projectId: string,
  t: ReleaseT,
): Promise<Pick<ReleaseContent, 'dataCollection' | 'dataDetails'>> {
  const features = await velmora.releaseFeatures(projectId);
  const dataDetails = collectedDataDetails({ ...features, auth: features.auth || features.loginLikely }, t);
  return { dataCollection: dataDetails ? 'yes' : features.external ? 'unknown' : 'no', dataDetails };
}
