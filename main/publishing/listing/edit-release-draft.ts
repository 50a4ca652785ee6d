import type { ReleaseDraft } from '../../../shared/records/publishing/release-workflow.ts';
import type { CloudClient } from '../../cloud/client.ts';

/** Changes what both stores are filled from. Neither hears of it yet. */
export async function editReleaseDraft(
  cloud: Pick<CloudClient, 'releaseWorkflow' | 'saveReleaseDraft'>,
  appId: string,
  edit: { listing?: Partial<ReleaseDraft['listing']>; content?: Partial<ReleaseDraft['content']> },
): Promise<void> {
  const { draft, revision } = (await cloud.releaseWorkflow(appId)).workflow;
  const edited = {
    ...draft,
    listing: { ...draft.listing, ...edit.listing },
    content: { ...draft.content, ...edit.content },
  };
  await cloud.saveReleaseDraft(appId, edited, revision, true);
}
