import { chat } from '../../../shared/bridge/areas/chat.ts';
import { productIdOf } from '../../../shared/products/products.ts';
import { invalidRequestError } from '../../operations/errors.ts';
import type { RegisterHandler } from '../../operations/registry.ts';
import type { BusyProducts } from '../../projects/busy-products.ts';
import { keepSecrets } from './keep-secrets.ts';
import { type Sending, sendTurn } from './send-turn.ts';

export interface SendingOperations extends Sending {
  handle: RegisterHandler;
  busy: BusyProducts;
}

export function registerSendingOperations(parts: SendingOperations): void {
  const { handle, hub, projects, busy } = parts;
  /** Looking a project up takes a moment, and what is said to it meanwhile must not overtake a message. */
  const inOrder = async (projectId: string) => {
    await projects.get(projectId);
    return hub.turns.of(projectId);
  };

  handle(chat.chatSend, async (_page, { projectId, text, images }) => {
    if (typeof text !== 'string') throw invalidRequestError();
    const project = await projects.require(projectId);
    busy.refuse(productIdOf(project));
    return sendTurn(parts, project, { text, uploads: images });
  });

  handle(chat.chatSteer, async (_page, { projectId, text }) => {
    const project = await projects.get(projectId);
    const turn = hub.turns.of(projectId);
    return project && turn ? turn.steer(await keepSecrets(parts, project, text)) : null;
  });
  handle(chat.chatUnsteer, (_page, { projectId, id }) => hub.turns.of(projectId)?.unsteer(id) ?? false);
  handle(chat.chatAbort, async (_page, projectId) =>
    projectId === 'new' ? projects.stopCreating() : (await inOrder(projectId))?.stop(),
  );
}

/** What a page needs to go on where the one before it was lost. */
export function registerResuming({ handle, hub }: SendingOperations): void {
  // In memory only: keys are typed into the chat too.
  const unsent = new Map<string, string>();
  handle(chat.chatRunning, hub.turns.busyProjects);
  handle(chat.chatEnded, async (_page, projectId) => {
    const turn = hub.turns.of(projectId);
    await turn?.ended;
    return { aborted: turn?.stopped.aborted ?? false };
  });
  handle(chat.chatUnsent, () => {
    // The words return to the composer, so no turn may take them as well.
    for (const projectId of hub.turns.busyProjects()) hub.turns.of(projectId)?.unsteerAll();
    return Object.fromEntries(unsent);
  });
  handle(chat.chatKeepUnsent, (_page, { productId, text }) => {
    if (text) unsent.set(productId, text);
    else unsent.delete(productId);
  });
}
