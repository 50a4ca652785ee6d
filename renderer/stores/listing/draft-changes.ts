import { isJsonObject } from '../../../shared/as-object.ts';
import type {
  ReleaseDraft,
  ReleaseSaveResult,
  ReleaseWorkflow,
} from '../../../shared/records/publishing/release-workflow.ts';

/** The same text for the same fields in any order. */
const stableJson = (value: unknown): string =>
  JSON.stringify(value, (_name, part: unknown) =>
    isJsonObject(part)
      ? Object.fromEntries(Object.entries(part).sort(([a], [b]) => a.localeCompare(b)))
      : part,
  );

export const isSame = (one: unknown, other: unknown): boolean => stableJson(one) === stableJson(other);

export const uniqueSorted = (list: readonly string[] | undefined): string[] => [...new Set(list)].sort();

const testerPart = ({ testers, testTrack, markets, credential }: ReleaseDraft) => ({
  testers: uniqueSorted(testers.map((email) => email.trim().toLowerCase())),
  track: testTrack,
  markets: uniqueSorted(markets?.test),
  credential,
});

const reviewPart = (draft: ReleaseDraft) => ({
  ...draft,
  testers: uniqueSorted(draft.testers),
  markets: { test: uniqueSorted(draft.markets?.test), production: uniqueSorted(draft.markets?.production) },
  listing: { ...draft.listing, whatsNew: undefined },
});

const draftChanges = (before: ReleaseDraft, after: ReleaseDraft) => ({
  testers: !isSame(testerPart(before), testerPart(after)),
  review: !isSame(reviewPart(before), reviewPart(after)),
  productionMarkets: !isSame(
    uniqueSorted(before.markets?.production),
    uniqueSorted(after.markets?.production),
  ),
});

/** What was approved for the old draft doesn't hold for the parts that have changed. */
export function applySavedDraft(workflow: ReleaseWorkflow, saved: ReleaseSaveResult): ReleaseWorkflow {
  const changed = draftChanges(workflow.draft, saved.draft);
  return {
    ...workflow,
    draft: saved.draft,
    revision: saved.revision,
    listingPush: saved.listingPush ?? workflow.listingPush,
    ...(changed.testers && {
      testersApplied: false,
      testReady: false,
      joinUrl: undefined,
      testMarketsApplied: false,
      testers: undefined,
    }),
    ...(changed.review && { reviewApproved: false, productionReady: false, review: undefined }),
    ...(changed.productionMarkets && { productionMarketsApplied: false }),
  };
}

/** The fields in which `edited` differs from `base`, laid over `onto`. A list counts as one field. */
export function carryEdits<Fields extends object>(base: Fields, edited: Fields, onto: Fields): Fields {
  const carried = { ...onto };
  for (const name in { ...base, ...edited }) {
    const [was, is, there] = [base[name], edited[name], onto[name]];
    if (isSame(was, is)) continue;
    carried[name] =
      isJsonObject(was) && isJsonObject(is) && isJsonObject(there) ? carryEdits(was, is, there) : is;
  }
  return carried;
}
