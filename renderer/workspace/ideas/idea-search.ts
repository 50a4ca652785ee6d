import { endpointMode } from '../../../shared/products/products.ts';
import { isIdea } from '../../new-project/idea/idea.ts';
import { makeInspiration } from '../../new-project/inspire/inspiration.ts';
import { useStore } from '../../ui/store.ts';
import { composerDraft } from '../sending/composer-draft.ts';
import { selectedEndpoint } from '../state/products.ts';
import { isBusy, useBusy } from '../state/turns.ts';

/** Fewer characters are no request yet. */
export const shortestIdea = 4;

/** The search above the composer. It ends when another endpoint is selected. */
export const ideaSearch = makeInspiration();

/** Looks for products like the idea, or like what the composer holds. */
export async function searchIdeas(idea = composerDraft.get()): Promise<void> {
  const project = selectedEndpoint();
  if (project && !isBusy() && isIdea(idea)) await ideaSearch.find(idea.trim(), endpointMode(project));
}

export function useCanSearchIdeas(): boolean {
  const loading = useStore(ideaSearch.state, ({ status }) => status === 'loading');
  return !useBusy() && !loading;
}
