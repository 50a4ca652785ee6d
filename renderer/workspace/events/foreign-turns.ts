import type { SessionEvent } from '../../../shared/records/session-event.ts';
import { loadChatPages } from '../conversation/load-chat-pages.ts';
import { openProject } from '../products/open-project.ts';
import { refreshProjects } from '../products/refresh-projects.ts';
import { composerDraft } from '../sending/composer-draft.ts';
import { rejoinTurn } from '../sending/rejoin-turns.ts';
import { dialogs } from '../state/dialogs.ts';
import { findProject, isSelected } from '../state/products.ts';
import { isWorking } from '../state/turns.ts';
import { applySessionEvent } from './apply-session-event.ts';

/** The next words would go to another product than the first. */
function isWriting(): boolean {
  const { activeElement: field } = document;
  return composerDraft.get() !== '' || (field != null && 'value' in field && Boolean(field.value));
}

/**
 * A turn that this window did not send, such as a task from the cloud, can be steered and stopped like its own. It is
 * shown, unless the person is writing, or busy with the rules or the settings of another product.
 */
export async function followForeignTurn(start: SessionEvent): Promise<void> {
  const { projectId } = start;
  if (!isSelected(projectId)) await refreshProjects();
  const record = findProject(projectId);
  if (!record) return;
  if (!isWorking(record)) rejoinTurn(record);
  const shown = isSelected(projectId);
  const { memoryEditor, manage } = dialogs.get();
  if (!shown && (memoryEditor || manage || isWriting())) return;
  const loaded = shown ? loadChatPages(record) : openProject(record);
  applySessionEvent(start);
  await loaded;
}
