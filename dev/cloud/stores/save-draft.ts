/*
 * Stores a new draft, raises the revision and, unless only the draft is wanted, starts a push of
 * the listing to Google Play. It doesn't compare revisions, so a caller that needs that must do it
 * first.
 */
import type { ReleaseDraft } from '../../../shared/records/publishing/release-workflow.ts';
import type { StoredApp } from '../apps.ts';
import type { Cloud } from '../cloud.ts';
import { storeKnows } from './add-submission.ts';
import { listingPushAt, startPush, takeBack } from './play/draft-change.ts';
import { changePlay } from './play/tasks.ts';
import { draftOf } from './play/workflow.ts';

/** An app that Google Play doesn't know yet has no listing to push to. */
export function saveDraft(cloud: Cloud, stored: StoredApp, draft: ReleaseDraft, draftOnly: boolean) {
  const { releases } = cloud;
  // Has to be read before the draft is replaced, as `takeBack` needs both the old and the new one.
  const before = draftOf(stored.app, releases.of(stored.app.id));
  const revision = releases.change(stored.app.id, (release) => {
    release.draft = draft;
    return ++release.revision;
  });
  const { storeTaskMs, listingPushFailure } = cloud.settings;
  const listingPush = changePlay(cloud, stored, (play) => {
    takeBack(play, before, draft);
    if (!draftOnly && storeKnows(cloud, stored, { platform: 'android' }))
      startPush(play, {
        at: cloud.now(),
        takesMs: storeTaskMs / 2,
        error: listingPushFailure ?? undefined,
      });
    // Read after a push may have started, so the answer already includes it.
    return listingPushAt(play, cloud.now());
  });
  return { draft, revision, listingPush };
}
