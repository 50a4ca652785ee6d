import { productIdOf } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { SessionEvent } from '../../../shared/records/session-event.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { currentT } from '../../ui/language/locale.ts';
import { showAppleBind } from '../builds/show-apple-bind.ts';
import { noteSteersDelivered } from '../sending/steer-turn.ts';
import { showNoticeFor } from '../state/chat.ts';
import { unseenTurns } from '../state/live-turn.ts';
import { changeProject, findProject, isInSelectedProduct, isSelected } from '../state/products.ts';
import { isWorking, setProductRun, turnPlace, turns, workingSince } from '../state/turns.ts';
import { applySessionEvent, applyToLiveTurn } from './apply-session-event.ts';
import { followForeignTurn } from './foreign-turns.ts';
import { reduceLiveTurn } from './reduce-live-turn.ts';

/** Where each event of the main process goes. What is not about the shown product never reaches its chat. */
export function routeSessionEvent(heard: SessionEvent): void {
  const { projectId, event } = heard;
  if (projectId === 'new') return; // the dialog that makes it listens itself
  const project = findProject(projectId);
  const sentHere = project !== undefined && isWorking(project);
  // As the main process has noted it: the sidebar tells when a product was last worked on.
  if (event.type === 'turn_start') changeProject(projectId, { updatedAt: new Date().toISOString() });

  if (event.type === 'renamed') {
    changeProject(event.projectId, { name: event.name });
  } else if (event.type === 'languages') {
    changeProject(projectId, { languages: event.languages, defaultLanguage: event.defaultLanguage });
  } else if (event.type === 'downloaded') {
    if (project) showNoticeFor(project, downloadText(event));
  } else if (event.type === 'only_in_browser') {
    if (project) showNoticeFor(project, currentT(workspaceMessages)('preview.onlyInBrowser'));
  } else if (event.type === 'apple_bind') {
    if (project) showAppleBind(project);
  } else if (event.type === 'product_scope') {
    const run = turns.get().productRuns[projectId]; // here the id is the product's
    if (run) setProductRun(projectId, { ...run, scope: event.scope });
  } else if (event.type === 'steer') {
    if (sentHere) noteSteersDelivered(productIdOf(project), projectId, event.ids);
  } else if (event.type === 'turn_start' && !sentHere) {
    followForeignTurn(heard);
  } else if (project) {
    const inProductRun = trackProductRun(project, event);
    if (isSelected(projectId)) applySessionEvent(heard);
    else if (inProductRun && isInSelectedProduct(project)) applyToLiveTurn(heard);
    else if (sentHere) applyToUnseenTurn(project, event);
  }
}

function downloadText({ name, folder }: { name: string; folder?: string }): string {
  const t = currentT(workspaceMessages);
  return folder ? t('preview.downloaded', { name, folder }) : t('preview.notDownloaded', { name });
}

function applyToUnseenTurn(project: ProjectRecord, event: SessionEvent['event']): void {
  const place = turnPlace(project);
  if (event.type === 'turn_end') unseenTurns.delete(place);
  else unseenTurns.set(place, reduceLiveTurn(unseenTurns.get(place), event, workingSince(project)));
}

/** Notes which endpoint a product's run has come to. False when the product has no run. */
function trackProductRun(project: ProjectRecord, { type }: SessionEvent['event']): boolean {
  const productId = productIdOf(project);
  const run = turns.get().productRuns[productId];
  if (!run) return false;
  if (type === 'turn_start') setProductRun(productId, { ...run, workingEndpointId: project.id });
  if (type === 'turn_end') setProductRun(productId, { ...run, done: [...run.done, project.id] });
  return true;
}
