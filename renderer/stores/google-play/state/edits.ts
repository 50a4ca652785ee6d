import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import type { StoreAccountChoice } from '../../../../shared/records/publishing/submission.ts';
import { carryEdits, isSame } from '../../listing/draft-changes.ts';
import { parseEmailList } from '../../listing/draft-texts.ts';
import { defaultTestMarkets } from '../../listing/markets/market-tables.ts';
import type { Edits } from './wizard-state.ts';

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

/** Lays what was edited since `base` over a newer draft. */
export function editsOver(newer: ReleaseDraft, base: ReleaseDraft, edits: Edits): Edits {
  const draft = carryEdits(base, withTesters(edits), newer);
  // The typed text stays while it means the same list: a line break typed a moment ago must not vanish.
  const isTyped = isSame(parseEmailList(edits.testerText), draft.testers);
  return { draft, testerText: isTyped ? edits.testerText : draft.testers.join('\n') };
}
