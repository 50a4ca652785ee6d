import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { appendInspirationRefs } from '../../new-project/inspire/append-refs.ts';
import { currentT } from '../../ui/language/locale.ts';
import { composerDraft } from '../sending/composer-draft.ts';
import { isChatOpenFor, sendMessage } from '../sending/send-message.ts';
import { selectedEndpoint } from '../state/products.ts';
import { isBusy } from '../state/turns.ts';
import { ideaSearch, shortestIdea } from './idea-search.ts';

/** Ends the search with a message. It leaves through the composer, and returns there should it get lost. */
export function sendIdeaResult(withRefs: boolean): void {
  const search = ideaSearch.state.get();
  const project = selectedEndpoint();
  if (search.status === 'idle' || search.status === 'loading') return;
  if (!project || !isChatOpenFor(project) || isBusy()) return;
  const { idea } = search;
  const text =
    [composerDraft.get().trim(), idea].find(({ length }) => length >= shortestIdea) ??
    currentT(workspaceMessages)('firstPrompt.makeA', { idea });
  composerDraft.set(appendInspirationRefs(text, withRefs ? ideaSearch.picked() : []));
  // While the search is still open, or a first message would start another.
  void sendMessage();
  ideaSearch.reset();
}
