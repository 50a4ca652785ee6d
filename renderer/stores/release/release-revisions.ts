import type {
  ListingPushState,
  ReleaseWorkflow,
} from '../../../shared/records/publishing/release-workflow.ts';

/** The draft was saved unchanged, over the revision `base`. */
export interface RevisionNotice {
  projectId: string;
  base: number;
  revision: number;
  listingPush?: ListingPushState;
}

const releaseRevisionListeners = new Set<(notice: RevisionNotice) => void>();

export function onReleaseRevision(listener: (notice: RevisionNotice) => void): () => void {
  releaseRevisionListeners.add(listener);
  return () => releaseRevisionListeners.delete(listener);
}

export function tellReleaseRevision(notice: RevisionNotice): void {
  for (const listener of [...releaseRevisionListeners]) listener(notice);
}

/** Lets a screen that holds the same draft go on saving without a conflict. */
export function adoptReleaseRevision(
  workflow: ReleaseWorkflow,
  { base, revision, listingPush }: RevisionNotice,
): ReleaseWorkflow {
  return workflow.revision === base
    ? { ...workflow, revision, listingPush: listingPush ?? workflow.listingPush }
    : workflow;
}
