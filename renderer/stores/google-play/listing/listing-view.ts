import { makeStore, type Store } from '../../../ui/store.ts';
import type { AutoFillStep } from './autofill/auto-fill-step.ts';
import type { ListingSection } from './listing-sections.ts';

/** What the step shows beside the draft. A fill goes on when the panel is closed, so this outlives the view. */
export interface ListingView {
  steps: AutoFillStep[];
  /** What the last fill left to the person. */
  questions: string[];
  /** The form is shown although nothing in it is missing. */
  unfolded: boolean;
}

const views = new Map<string, Store<ListingView>>();

export function listingViewOf(projectId: string): Store<ListingView> {
  const view = views.get(projectId) ?? makeStore<ListingView>({ steps: [], questions: [], unfolded: false });
  views.set(projectId, view);
  return view;
}

export const sectionId = (section: ListingSection): string => `release-sec-${section}`;

/** Unfolds the form first, where it is folded. */
export function goToSection(projectId: string, section: ListingSection): void {
  listingViewOf(projectId).set((now) => ({ ...now, unfolded: true }));
  requestAnimationFrame(() =>
    document.getElementById(sectionId(section))?.scrollIntoView({ behavior: 'smooth', block: 'start' }),
  );
}
