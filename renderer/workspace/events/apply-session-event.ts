import { isOnThisComputer } from '../../../shared/lasting-address.ts';
import type { PreviewEvent, SecretsSaved, SessionEvent } from '../../../shared/records/session-event.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { sentences } from '../../ui/labels/sentences.ts';
import { currentT } from '../../ui/language/locale.ts';
import { patch } from '../../ui/store.ts';
import { showHintAfter } from '../hints/show-hint.ts';
import { refreshPreview } from '../preview/preview-actions.ts';
import { isAppProject } from '../products/endpoint-kind.ts';
import { appendMessages, chat } from '../state/chat.ts';
import { changeEndpoint, endpoint } from '../state/endpoint.ts';
import { latestLiveTurn, showLiveTurn, showLiveTurnNextFrame } from '../state/live-turn.ts';
import { findProject, selectedEndpoint } from '../state/products.ts';
import { session } from '../state/session.ts';
import { workingSince } from '../state/turns.ts';
import { reduceLiveTurn } from './reduce-live-turn.ts';

/** Folds an event into the turn that the chat shows. */
export function applyToLiveTurn({ projectId, event }: SessionEvent): void {
  const project = findProject(projectId);
  const turn = reduceLiveTurn(latestLiveTurn(), event, project && workingSince(project));
  if (!turn) return;
  if (event.type === 'text' || event.type === 'reasoning') showLiveTurnNextFrame(turn);
  else showLiveTurn(turn);
  if (event.type === 'tool_call') showHintAfter('tools', 300);
}

/** An event of the selected endpoint. */
export function applySessionEvent(heard: SessionEvent): void {
  const { projectId, event } = heard;
  applyToLiveTurn(heard);
  const pagesAreSound = event.type === 'verify' && event.kind === 'preview' && event.ok;
  // The page may still stand at an error that no change of its files has cured, such as a missing table.
  const { previewErrors = [], hasNoFrontPage } = endpoint.get() ?? {};
  if (pagesAreSound && (previewErrors.length || hasNoFrontPage)) void refreshPreview();
  if (event.type === 'turn_start' || pagesAreSound) changeEndpoint(projectId, { previewErrors: [] });
  if (event.type === 'preview') notePreview(projectId, event);
  if (event.type === 'secrets_saved') noteSecrets(projectId, event);
  if (event.type === 'system_note') appendMessages([{ ...event.message, endpointId: projectId }]);
}

function notePreview(projectId: string, { status, url, lanUrl, apiUrl, failure }: PreviewEvent): void {
  changeEndpoint(projectId, ({ preview }) => ({
    preview: {
      status,
      url,
      lanUrl,
      port: preview?.port ?? null,
      apiUrl: apiUrl ?? preview?.apiUrl ?? null,
      apiLanUrl: preview?.apiLanUrl ?? null,
      failure,
    },
  }));
  if (status !== 'ready') return;
  const showsApp = () => isAppProject(selectedEndpoint());
  if (showsApp()) showHintAfter('phone', 10_500, showsApp);
}

function noteSecrets(endpointId: string, { text, names, cloud, provider }: SecretsSaved): void {
  const t = currentT(workspaceMessages);
  const { messages } = chat.get();
  const sent = messages.findLast((message) => message.role === 'user');
  // Once the turn runs, the secret was in a steer: that gets its placeholders in the queue.
  if (sent && !latestLiveTurn()?.turnId) {
    patch(chat, { messages: messages.map((message) => (message === sent ? { ...sent, text } : message)) });
  }
  const inCloud = isOnThisComputer(session.get().auth?.cloudUrl)
    ? 'chat.secretSavedHere'
    : 'chat.secretSavedCloud';
  const where = t(cloud ? inCloud : 'chat.secretSavedLocal');
  const saved = t('chat.secretSaved', { names: names.join(', '), where });
  const note = sentences(saved, provider ? t('chat.secretProvider', { provider }) : '');
  const now = new Date();
  appendMessages([
    { id: `sys-${now.getTime()}`, role: 'system', text: note, createdAt: now.toISOString(), endpointId },
  ]);
}
