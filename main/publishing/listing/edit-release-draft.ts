import type { ReleaseDraft, ReleaseSaveResult } from '../../../shared/records/publishing/release-workflow.ts';
import type { PublishContext } from '../publish-context.ts';

type DraftParts = Pick<PublishContext, 'cloud' | 'listingSaved'>;

/** A project and its app in the cloud. */
export interface StoreApp {
  projectId: string;
  appId: string;
}

export async function saveReleaseDraft(
  { cloud, listingSaved }: DraftParts,
  { projectId, appId }: StoreApp,
  draft: ReleaseDraft,
  base: number,
  draftOnly: boolean,
): Promise<ReleaseSaveResult> {
  const saved = await cloud.saveReleaseDraft(appId, draft, base, draftOnly);
  listingSaved({ projectId, draft: { ...saved, base } });
  return saved;
}

/** Changes what both stores are filled from. Neither hears of it yet. */
export async function editReleaseDraft(
  parts: DraftParts,
  app: StoreApp,
  edit: { listing?: Partial<ReleaseDraft['listing']>; content?: Partial<ReleaseDraft['content']> },
): Promise<void> {
  const { draft, revision } = (await parts.cloud.releaseWorkflow(app.appId)).workflow;
  const edited = {
    ...draft,
    listing: { ...draft.listing, ...edit.listing },
    content: { ...draft.content, ...edit.content },
  };
  await saveReleaseDraft(parts, app, edited, revision, true);
}
