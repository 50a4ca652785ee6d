import { collectAfterWork } from '../../../../common/processes/collect-after-work.ts';
import { chat } from '../../../../shared/bridge/areas/chat.ts';
import type { SessionEvent } from '../../../../shared/records/session-event.ts';
import { CloudStatuses } from '../../../agent/chat/cloud-statuses.ts';
import type { ChatHooks } from '../../../agent/chat/hooks.ts';
import { ChatHub } from '../../../agent/chat/hub.ts';
import type { LocalModelKeys } from '../../../agent/chat/local-model-keys.ts';
import { ModelAccess } from '../../../agent/chat/model-access.ts';
import { registerChatOperations } from '../../../agent/chat/operations.ts';
import type { RunningTurns } from '../../../agent/chat/running-turns.ts';
import { Sessions } from '../../../agent/chat/sessions.ts';
import { registerPersonalMemoryIpc } from '../../../agent/memory/operations.ts';
import { makeRecordTurnEvent } from '../../../agent/metrics/record-turn-event.ts';
import { ProductCoordinator } from '../../../agent/product/coordinator.ts';
import { registerProductOperations } from '../../../agent/product/operations.ts';
import { registerResuming, registerSendingOperations } from '../../../agent/sending/operations.ts';
import { UnsentFile } from '../../../agent/sending/unsent-file.ts';
import { createPageInspector } from '../../../preview/pages/inspect-page.ts';
import type { Previews } from '../../../preview/previews.ts';
import { BusyProducts } from '../../../projects/busy-products.ts';
import type { ToolchainManager } from '../../../toolchain/toolchain.ts';
import type { House } from '../../shell.ts';
import type { Account } from '../account.ts';
import type { Telemetry } from '../telemetry.ts';
import type { Products } from './open-projects.ts';

interface AgentNeeds {
  account: Account;
  products: Products;
  telemetry: Telemetry;
  toolchain: ToolchainManager;
  keys: LocalModelKeys;
  previews: Previews;
  turns: RunningTurns;
}

export type Agent = ReturnType<typeof offerAgent>;

/** The chats of all projects, and the agent that answers in them. */
export function offerAgent(house: House, { account, products, telemetry, ...own }: AgentNeeds) {
  const { application, windows, desktop, registry, hooks } = house;
  const needs = { ...account, ...products, ...telemetry, ...own };
  const handle = registry.registerHandler;
  const { version, folders } = application;
  const memory = registerPersonalMemoryIpc({ ...needs, handle, folder: folders.userData, version });
  const models = new ModelAccess(needs);
  const cloudStatuses = new CloudStatuses(needs);
  const inspector = createPageInspector({ windows });
  const sessions = new Sessions({
    ...needs,
    ...{ models, cloudStatuses, memory, hooks, inspector },
    hasWorkedOn: (project): Promise<boolean> => hub.hasWorkedOn(project),
  });
  const hub = new ChatHub({ ...needs, sessions, hooks, emit: makeSink(house, products, telemetry) });
  const coordinator = new ProductCoordinator();
  const busy = new BusyProducts((productId) => coordinator.info(productId));

  const parts = { ...needs, handle, hub, models, coordinator, busy, dialogs: desktop.dialogs };
  registerChatOperations(parts);
  registerSendingOperations(parts);
  registerProductOperations(parts);
  registerResuming({ ...parts, unsent: new UnsentFile(folders.userData, desktop.secrets) });
  application.onQuit('before', () => void needs.turns.stopAll());
  const offered = {
    async onLanguages({ id }, languages, defaultLanguage) {
      await needs.projects.setLanguages(id, languages, defaultLanguage);
      hub.emit(id, { type: 'languages', languages, defaultLanguage });
    },
  } satisfies ChatHooks;
  return { hub, busy, models, cloudStatuses, hooks: offered };
}

/** Where every event of a chat goes: to the window, into the figures of its turn and, if it is an error, to the makers. */
function makeSink({ window }: House, { projects }: Products, { tracker, reporter }: Telemetry) {
  const recordTurnEvent = makeRecordTurnEvent({
    track: (name, props) => tracker.track(name, props),
    templateOf: async (id) => (await projects.get(id))?.template,
  });
  const collectSoon = collectAfterWork(10_000, () => window.current?.collectGarbage());
  return (sent: SessionEvent) => {
    collectSoon();
    window.push(chat.onSessionEvent, sent);
    recordTurnEvent(sent);
    const { projectId, event } = sent;
    if (event.type === 'error')
      reporter.report('desktop-main', event.message, { kind: 'session', projectId });
  };
}
