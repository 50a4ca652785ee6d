import type { SendTurnResult } from '../../../shared/bridge/areas/chat.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { Previews } from '../../preview/previews.ts';
import type { ProjectManager } from '../../projects/manager.ts';
import type { ChatHub } from '../chat/hub.ts';
import { keepSecrets, type SecretKeeping } from './keep-secrets.ts';
import { type Outgoing, type ProductTurn, runTurn } from './run-turn.ts';

export interface Sending extends SecretKeeping {
  hub: ChatHub;
  projects: ProjectManager;
  previews: Pick<Previews, 'stop'>;
}

export interface TypedMessage extends Pick<Outgoing, 'text' | 'uploads'> {
  /** For a message to the whole product; asked once the endpoint is up to date. */
  productTurn?(log: (line: string) => void): Promise<ProductTurn>;
}

/** The road of every message: the project is reserved, brought up to date and locked, and then the turn runs. */
export function sendTurn(
  parts: Sending,
  project: ProjectRecord,
  typed: TypedMessage,
): Promise<SendTurnResult> {
  const { hub, projects, previews } = parts;
  const { hooks } = hub;
  const log = (line: string) => hub.emit(project.id, { type: 'scaffold_log', line });

  return hub.turns.run(project.id, async (turn) => {
    await projects.require(project.id);
    await Promise.all([projects.touch(project.id), projects.syncTemplateFiles(project)]);
    const text = await keepSecrets(parts, project, typed.text);
    await hooks.beforeTurn?.(project);
    const author = await hooks.beginTurn?.(project, log);
    let result: SendTurnResult;
    try {
      if (await projects.needsExpoUpgrade(project)) {
        await previews.stop(project.id);
        await projects.upgradeExpo(project, log, turn.stopped).catch((error: unknown) => {
          // The turn tells of the stop.
          if (!turn.stopped.aborted) throw error;
        });
      }
      const productTurn = await typed.productTurn?.(log);
      result = await runTurn({ hub, project, turn }, { text, uploads: typed.uploads, author, productTurn });
    } finally {
      await hooks.endTurn?.(project);
    }
    hooks.autoPush?.(project);
    hooks.schedule?.(project);
    return result;
  });
}
