import type { ProjectRecord } from '../../../../shared/records/project.ts';
import type { CloudClient } from '../../../cloud/client.ts';
import { editReleaseDraft } from '../../listing/edit-release-draft.ts';
import type { PublishContext } from '../../publish-context.ts';
import { writePublishState } from '../../state/publish-state.ts';

/** Where the store listing says that the policy is; a hosted one counts before it is written there. */
export async function listedPrivacyUrl(
  cloud: Pick<CloudClient, 'releaseWorkflow'>,
  appId: string,
): Promise<string | undefined> {
  const { draft, hostedPrivacyUrl } = (await cloud.releaseWorkflow(appId)).workflow;
  return draft.listing.privacyUrl.trim() || hostedPrivacyUrl || undefined;
}

/** The product's own state keeps a copy, for who isn't signed in. */
export async function setPrivacyUrl(
  parts: Pick<PublishContext, 'cloud' | 'listingSaved' | 'ensureCloudApp' | 'userEmail'>,
  project: ProjectRecord,
  privacyUrl: string,
): Promise<void> {
  if (parts.userEmail()) {
    const { detail } = await parts.ensureCloudApp(project.id);
    await editReleaseDraft(
      parts,
      { projectId: project.id, appId: detail.app.id },
      { listing: { privacyUrl } },
    );
  }
  await writePublishState(project, (state) => ({ ...state, privacyUrl }));
}
