/*
 * Answers requests about Google Play: signing in, showing the console, running the person's own
 * tasks and creating an app. Creation is the delicate one: the cloud says whether it is allowed,
 * the local browser does it, and the cloud is told the outcome. `creating` and `untold` live as
 * long as the registration; the first stops two creations of one app at once, the second a repeat
 * after a lost report.
 */
import { type PlayConsoleStatus, playStore } from '../../../shared/bridge/areas/release/play-store.ts';
import type { PlayCreationTask } from '../../../shared/records/publishing/release-workflow.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { AppError } from '../../operations/errors.ts';
import type { PublishContext } from '../../publishing/publish-context.ts';
import type { PackLoader } from '../pack/pack-loader.ts';
import type { ChromeController } from './chrome/chrome-controller.ts';
import { createPlayApp, PlayCreateError } from './create-play-app.ts';
import { awaitPlayConsoleLogin, type OnStatus, showPlayConsole } from './open-console.ts';
import type { OwnTaskRunner } from './tasks/own-task-runner.ts';

export interface PlayParts extends Pick<PublishContext, 'handle' | 'cloud' | 'cloudAppIdOf'> {
  chrome: ChromeController;
  pack: PackLoader;
  ownTasks: OwnTaskRunner;
  tell(status: PlayConsoleStatus): void;
}

export function registerPlayHandlers(parts: PlayParts): void {
  const { handle, cloud, cloudAppIdOf, chrome, ownTasks, tell } = parts;
  const statusOf =
    (projectId: string): OnStatus =>
    (status) =>
      tell({ projectId, status });
  const creating = new Set<string>();
  /** Google Play takes a package once: an app of which the cloud hasn't heard yet isn't created again. */
  const untold = new Map<string, CreationOutcome>();

  handle(playStore.playLogin, async () => ({
    developerId: await awaitPlayConsoleLogin(chrome, statusOf('@login')),
  }));
  handle(playStore.playLoginDone, () => chrome.finishLogin());
  handle(playStore.openPlayConsole, (_page, address) => showPlayConsole(chrome, address));
  handle(playStore.runOwnPlayTasks, () => ownTasks.kick());
  handle(playStore.createPlayAppLocal, async (_page, projectId) => {
    const appId = await cloudAppIdOf(projectId);
    if (!appId) throw new AppError('play.notInCloud');
    const { creation } = await cloud.playCreation(appId);
    if (!creation?.local || !creation.canConfirm) throw new AppError('play.notYours');
    if (creation.status === 'done') return creation;
    if (creation.status !== 'confirmed' && creation.status !== 'running')
      throw new AppError('play.confirmFirst');
    // No await stands between this check and the `add`, so two requests for one app can't both get
    // through.
    if (creating.has(appId)) throw new AppError('play.creatingAlready');
    creating.add(appId);
    try {
      // If telling the cloud fails, a finished creation stays in `untold`, and the next attempt
      // sends the same `play_app_id` without opening the console.
      const outcome = untold.get(creation.package) ?? (await create(parts, creation, statusOf(projectId)));
      // A refusal isn't kept, so a further attempt asks the console afresh.
      if (outcome.status === 'done') untold.set(creation.package, outcome);
      const told = await cloud.finishOwnPlayCreation(appId, outcome);
      untold.delete(creation.package);
      return told.creation;
    } finally {
      creating.delete(appId);
    }
  });
}

type CreationOutcome = { status: 'done'; play_app_id: string } | { status: 'failed'; error: string };

/** Only the console's own refusal ends the cloud's task; after any other failure it can simply be tried again. */
async function create(
  { chrome, pack }: PlayParts,
  creation: PlayCreationTask,
  onStatus: OnStatus,
): Promise<CreationOutcome> {
  try {
    return {
      status: 'done',
      play_app_id: await createPlayApp(chrome, await pack.getStorePack(), creation, onStatus),
    };
  } catch (error) {
    if (error instanceof PlayCreateError) return { status: 'failed', error: cutText(error.message, 480) };
    // An error thrown here skips `finishOwnPlayCreation` above, so the cloud hears of no end.
    throw error;
  }
}
