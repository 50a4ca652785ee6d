import { productIdOf } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { shownMessages } from '../conversation/shown-messages.ts';
import { ideaSearch, searchIdeas, shortestIdea } from '../ideas/idea-search.ts';
import { chat } from '../state/chat.ts';
import { changeEndpoint, endpoint } from '../state/endpoint.ts';
import { outboxOf } from '../state/outbox.ts';
import { isInSelectedProduct, isSelected, productOf, selectedEndpoint } from '../state/products.ts';
import { isSignedIn, session } from '../state/session.ts';
import { isWorking } from '../state/turns.ts';
import { clearComposer } from './composer-draft.ts';
import { pickedContext } from './picked-context.ts';
import { isEmptyMessage, type Outgoing } from './queue/queue-rules.ts';
import { sendSoon } from './queue/settle-queue.ts';
import { sendProductChat } from './send-product-chat.ts';
import { sendTurn } from './send-turn.ts';
import type { SentMessage } from './sent-message.ts';
import { steerTurn } from './steer-turn.ts';

/**
 * The one way to the agent. Without a text it sends what the composer holds, or steers the running turn
 * with it; a screen gives its text, and the composer stays as it is. Answers when the turn has ended,
 * or at once when the message has to wait in the queue.
 */
export async function sendMessage(text?: string, target?: ProjectRecord): Promise<void> {
  const project = target ?? selectedEndpoint();
  if (!project || (isInSelectedProduct(project) && chat.get().chatLoadError)) return;
  const { reading } = outboxOf(productIdOf(project));
  if (text === undefined && reading) {
    await reading;
    if (!isSelected(project.id)) return; // it stays in its composer
  }
  const message: SentMessage =
    text === undefined ? composed(project) : { from: 'screen', text: text.trim(), images: [] };
  const working = isWorking(project);
  if (isEmptyMessage(message) || (working && message.from !== 'composer')) return;

  if (message.from === 'composer') {
    if (!working && isFirstMessage(project)) {
      // What was brought in is finished: its first words are about a release or a fault.
      if (project.source?.kind !== 'publish' && wantsInspiration(message)) return searchIdeas();
      ideaSearch.reset();
    }
    clearComposer(productIdOf(project));
    if (message.text) changeEndpoint(project.id, { pickedElement: undefined });
  }
  if (working) return steerTurn(project, message);
  if (!isChatOpenFor(project)) return sendSoon(project, message);
  return target ? sendTurn(project, message) : sendAt(project, message);
}

const isFirstMessage = (project: ProjectRecord): boolean =>
  isChatOpenFor(project) && productOf(project).endpoints.length === 1 && shownMessages().length === 0;

/** A few bare words gain from similar products; a long text, a file or a picked element says enough. */
function wantsInspiration({ text, typed, images }: Outgoing & { typed: string }): boolean {
  const isBare = text === typed && images.length === 0 && text.length >= shortestIdea && text.length < 80;
  return isBare && ideaSearch.state.get().status === 'idle' && isSignedIn(session.get());
}

/** Sends what was written while looking at this endpoint. */
export const sendAt = (project: ProjectRecord, message: SentMessage): Promise<void> =>
  productOf(project).endpoints.length > 1 ? sendProductChat(project, message) : sendTurn(project, message);

/** The chat on the screen takes no message while it is read or cut; that of another product always does. */
export function isChatOpenFor(project: ProjectRecord): boolean {
  const { chatLoading, chatLoadError, deletingMessageId } = chat.get();
  return !isInSelectedProduct(project) || !(chatLoading || chatLoadError || deletingMessageId);
}

function composed(project: ProjectRecord): SentMessage {
  const { draft, attachments } = outboxOf(productIdOf(project));
  const typed = draft.trim();
  const picked = endpoint.get()?.pickedElement;
  const text = picked && typed ? `${pickedContext(picked)}\n${typed}` : typed;
  return { from: 'composer', text, typed, images: attachments };
}
