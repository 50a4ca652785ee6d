import type {
  ReleaseDraft,
  ReleaseWorkflow,
} from '../../../../shared/records/publishing/release-workflow.ts';
import type { StoreAccountChoice } from '../../../../shared/records/publishing/submission.ts';
import { carryEdits, isSame } from '../../listing/draft-changes.ts';
import { parseEmailList } from '../../listing/draft-texts.ts';
import { defaultTestMarkets } from '../../listing/markets/market-tables.ts';
import type { Edits, WizardState } from './wizard-state.ts';

/** Who looks at the draft. */
export interface Viewer {
  /** Only when it is known for certain. */
  credential?: StoreAccountChoice;
  readOnly?: boolean;
}

export function editableDraft(stored: ReleaseDraft, { credential }: Viewer): ReleaseDraft {
  const test = stored.markets?.test?.length ? stored.markets.test : defaultTestMarkets;
  const production = stored.markets?.production?.length ? stored.markets.production : [...test];
  return {
    ...stored,
    markets: { test, production },
    testTrack: 'closed',
    credential: credential ?? stored.credential,
  };
}

/** The stored draft names another track or account than the wizard works with. */
export const needsNormalising = (stored: ReleaseDraft, { credential, readOnly }: Viewer): boolean =>
  !readOnly && (stored.testTrack !== 'closed' || (credential ?? stored.credential) !== stored.credential);

export const withTesters = ({ draft, testerText }: Edits): ReleaseDraft => ({
  ...draft,
  testers: parseEmailList(testerText),
});

/** The typed text stays while it means the same list: a line break typed a moment ago must not vanish. */
const editsOf = (draft: ReleaseDraft, typed: string): Edits => ({
  draft,
  testerText: isSame(parseEmailList(typed), draft.testers) ? typed : draft.testers.join('\n'),
});

/** Lays what was edited since `base` over a newer draft. */
export const editsOver = (newer: ReleaseDraft, base: ReleaseDraft, edits: Edits): Edits =>
  editsOf(carryEdits(base, withTesters(edits), newer), edits.testerText);

/** `unanswered`: a draft that was sent without an answer coming back; it may have arrived all the same. */
export function applyWorkflow(
  { workflow: shown, draft, testerText, dirty }: WizardState,
  loaded: ReleaseWorkflow,
  viewer: Viewer,
  unanswered?: ReleaseDraft,
): Partial<WizardState> {
  const hasEdits =
    dirty &&
    shown &&
    draft &&
    !isSame(withTesters({ draft, testerText }), editableDraft(shown.draft, viewer));
  if (!hasEdits)
    return {
      workflow: loaded,
      ...editsOf(editableDraft(loaded.draft, viewer), testerText),
      dirty: needsNormalising(loaded.draft, viewer),
      remote: undefined,
    };
  const known = new Set(shown.assets.map(({ ref }) => ref));
  const assets = [...shown.assets, ...loaded.assets.filter(({ ref }) => !known.has(ref))];
  const mine = withTesters({ draft, testerText });
  const bringsNothingNew =
    loaded.revision === shown.revision ||
    isSame(loaded.draft, unanswered) ||
    isSame(carryEdits(shown.draft, loaded.draft, mine), mine);
  return bringsNothingNew
    ? { workflow: { ...loaded, assets }, remote: undefined }
    : { workflow: { ...loaded, assets, revision: shown.revision, draft: shown.draft }, remote: loaded };
}
