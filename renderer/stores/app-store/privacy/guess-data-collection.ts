import type { ReleaseContent } from '../../../../shared/records/publishing/release-workflow.ts';
import { velmora } from '../../../ui/bridge.ts';
import { collectedDataDetails } from '../../listing/content-defaults.ts';
import type { ReleaseT } from '../../pieces/release-words.ts';

/** A rough answer from the app's features. In an app that was made elsewhere, finding none proves nothing. */
export async function guessDataCollection(
  projectId: string,
  t: ReleaseT,
): Promise<Pick<ReleaseContent, 'dataCollection' | 'dataDetails'>> {
  const features = await velmora.releaseFeatures(projectId);
  const dataDetails = collectedDataDetails({ ...features, auth: features.auth || features.loginLikely }, t);
  return { dataCollection: dataDetails ? 'yes' : features.external ? 'unknown' : 'no', dataDetails };
}
