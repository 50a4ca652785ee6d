import type { SendTurnResult } from '../../../shared/bridge/areas/chat.ts';
import type { UserMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { Previews } from '../../preview/previews.ts';
import type { ProjectManager } from '../../projects/manager.ts';
import type { ChatHub } from '../chat/hub.ts';
import type { RunningTurn } from '../chat/running-turns.ts';
import { newMessage } from '../conversation/new-message.ts';
import { type KeepingOptions, keepSecrets, type SecretKeeping } from '../secrets/keep-secrets.ts';
import { type Outgoing, type ProductTurn, runTurn } from './run-turn.ts';
import { waitingMessage } from './waiting-message.ts';

export interface Sending extends SecretKeeping {
  hub: ChatHub;
  projects: ProjectManager;
  previews: Pick<Previews, 'stop'>;
}

export interface TypedMessage extends Pick<Outgoing, 'uploads'>, Pick<KeepingOptions, 'isPrepared'> {
  text: string;
  /** For a message to the whole product; asked once the endpoint is up to date. */
  productTurn?(log: (line: string) => void): Promise<ProductTurn>;
}

/** The road of every message: it is kept on disk before anything is waited for, and then gets its turn. */
export function sendTurn(
  parts: Sending,
  project: ProjectRecord,
  typed: TypedMessage,
): Promise<SendTurnResult> {
  const { hub, projects } = parts;
  return hub.turns.run(project.id, async (turn) => {
    await projects.require(project.id);
    await hub.endCutOff(project);
    const waiting = waitingMessage(project.dir);
    const message = newMessage('user', typed.text);
    const { uploads = [] } = typed;
    try {
      message.text = await keepSecrets(parts, project, typed.text, {
        store: (text) => waiting.keep({ message: { ...message, text }, uploads }),
        stopped: turn.stopped,
        isPrepared: typed.isPrepared,
      });
      return await takeTurn(parts, project, { turn, typed, message });
    } finally {
      await waiting.drop();
    }
  });
}

interface ReservedTurn {
  turn: RunningTurn;
  typed: TypedMessage;
  /** Without the secrets of what was typed. */
  message: UserMessage;
}

/** The project is brought up to date and locked, and then the turn runs. */
async function takeTurn(
  { hub, projects, previews }: Sending,
  project: ProjectRecord,
  { turn, typed, message }: ReservedTurn,
): Promise<SendTurnResult> {
  const { hooks } = hub;
  const log = (line: string) => hub.emit(project.id, { type: 'scaffold_log', line });
  /** The turn tells of the stop. */
  const unlessStopped = (error: unknown) => {
    if (!turn.stopped.aborted) throw error;
    return undefined;
  };

  await projects.touch(project.id);
  await hooks.beforeTurn?.(project);
  const author = await hooks.beginTurn?.(project, log, turn.stopped).catch(unlessStopped);
  let result: SendTurnResult;
  try {
    // Before the pull, our new tools would count as changes of this computer.
    await projects.renewal.syncTemplateFiles(project);
    if (await projects.renewal.needsExpoUpgrade(project)) {
      await previews.stop(project.id);
      await projects.renewal.upgradeExpo(project, log, turn.stopped).catch(unlessStopped);
    }
    const productTurn = await typed.productTurn?.(log);
    const outgoing = { message: { ...message, author }, uploads: typed.uploads, productTurn };
    result = await runTurn({ hub, project, turn }, outgoing);
  } finally {
    await hooks.endTurn?.(project);
    // Also after a failure, before which files may have changed.
    hooks.schedule?.(project);
  }
  hooks.autoPush?.(project);
  return result;
}
