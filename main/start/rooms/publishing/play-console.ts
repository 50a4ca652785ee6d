import { join } from 'node:path';
import { type PlayConsoleStatus, playStore } from '../../../../shared/bridge/areas/release/play-store.ts';
import type { PublishContext } from '../../../publishing/publish-context.ts';
import { initStorePack } from '../../../stores/pack/pack-loader.ts';
import { ChromeController } from '../../../stores/play/chrome/chrome-controller.ts';
import { openDeveloperConsole } from '../../../stores/play/open-console.ts';
import { registerPlayHandlers } from '../../../stores/play/operations.ts';
import { registerProdAccessHandlers } from '../../../stores/play/production-access.ts';
import { createOwnTaskRunner } from '../../../stores/play/tasks/own-task-runner.ts';
import type { House } from '../../shell.ts';

/** What is clicked in the Play Console of the person's own account. */
export function offerPlayConsole({ application, window, stores }: House, parts: PublishContext) {
  const pack = initStorePack(parts.cloud, stores.packKey);
  const chrome = new ChromeController(
    stores.browser ?? { profileFolder: join(application.folders.userData, 'play-chrome') },
  );
  application.onQuit('will', () => chrome.dispose());
  const tell = (status: PlayConsoleStatus) => window.push(playStore.onPlayCreationLocalStatus, status);

  const ownTasks = createOwnTaskRunner({
    cloud: parts.cloud,
    openConsole: (onStatus) => openDeveloperConsole(chrome, onStatus),
    async runTask(page, input, onStep) {
      const { runPlayTask } = await import('../../../stores/play/tasks/run-play-task.ts');
      return runPlayTask(page, input, { packCode: pack.getStorePackCode, onStep });
    },
    onStatus: (status) => tell({ projectId: '@tasks', status }),
  });
  registerPlayHandlers({ ...parts, chrome, pack, ownTasks, tell });
  registerProdAccessHandlers({ ...parts, ownTasks });
  return { ownTasks, pack, chrome };
}
