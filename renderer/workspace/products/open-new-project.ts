import { productIdOf } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { patch } from '../../ui/store.ts';
import { addAttachments } from '../chat/composer/attachments.ts';
import { startPreview } from '../preview/preview-actions.ts';
import { putIntoComposer } from '../sending/composer-draft.ts';
import { isChatOpenFor, sendMessage } from '../sending/send-message.ts';
import { sendTurn } from '../sending/send-turn.ts';
import { dialogs } from '../state/dialogs.ts';
import { changeOutbox, outboxOf } from '../state/outbox.ts';
import { isSelected } from '../state/products.ts';
import { openProject } from './open-project.ts';
import { refreshProjects } from './refresh-projects.ts';

/** Opens a project that the list doesn't hold yet, and sets the agent to work on it. Does not wait for the turn. */
export async function openNewProject(
  project: ProjectRecord,
  firstPrompt?: string,
  files: readonly File[] = [],
): Promise<void> {
  await refreshProjects();
  patch(dialogs, { chooser: undefined, makeAppFor: undefined });
  const opened = openProject(project);
  if (!firstPrompt) return opened;
  startPreview(project); // before the chat has loaded, or the pane would stand empty for a moment
  await opened;
  if (files.length > 0 || !isChatOpenFor(project)) return sendThroughComposer(project, firstPrompt, files);
  // As if typed there, so that the words return to the composer should they get lost.
  sendTurn(project, { from: 'composer', text: firstPrompt, typed: firstPrompt, images: [] });
  changeOutbox(productIdOf(project), {}); // until now these words were kept as unsent
}

/** When no file could be attached, the words wait in the composer, beside the reason. */
async function sendThroughComposer(
  project: ProjectRecord,
  text: string,
  files: readonly File[],
): Promise<void> {
  const productId = productIdOf(project);
  putIntoComposer(productId, { text, images: [] });
  await addAttachments(files, productId);
  const { attachments, attachNotice } = outboxOf(productId);
  if (attachments.length === 0 || !isSelected(project.id)) return;
  sendMessage();
  changeOutbox(productId, { attachNotice }); // sending has cleared why another file stayed behind
}
