import { cloud } from '../../shared/bridge/areas/cloud.ts';
import { appStore } from '../../shared/bridge/areas/release/app-store.ts';
import { playStore } from '../../shared/bridge/areas/release/play-store.ts';
import { publish } from '../../shared/bridge/areas/release/publish.ts';
import { publishMessages } from '../../shared/messages/publish/publish-messages.ts';
import { makeTranslator } from '../../shared/messages/translate.ts';
import { hasOwnServer, sideOf } from '../../shared/products/products.ts';
import { storePlatforms } from '../../shared/products/store-platforms.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { isServerBehind } from '../../shared/release/backend-staleness.ts';
import { loadExtras, type StoreReads } from '../../shared/release/load-extras.ts';
import { nextThing, titleOf } from '../../shared/release/next-thing.ts';
import { osStatuses } from '../../shared/release/os-status.ts';
import { goesTo } from '../../shared/release/store-rows.ts';
import type { OperationRegistry } from '../operations/registry.ts';

const turns = { you: '等用户操作', tova: '澄舟在做,用户不用管', store: '等商店' };

/** What an app needs next on its way to its users, told to the model as the publish board tells the person. */
export async function nextThings(
  operations: Pick<OperationRegistry, 'call'>,
  project: ProjectRecord,
): Promise<string[]> {
  if (sideOf(project) !== 'app') return [];
  const reads = readsOf(operations);
  const board = await operations.call(publish.publishBoard, project.id);
  const [extras, inAppStore] = await Promise.all([
    loadExtras(reads, { projectId: project.id, loggedIn: true, board }),
    operations.call(appStore.appStoreState, project.id).catch(() => undefined),
  ]);
  if (!extras) return [];
  const t = makeTranslator(publishMessages, 'zh');
  const statuses = osStatuses(board, { ...extras, appStore: inAppStore });
  return storePlatforms
    .filter((os) => goesTo(board, os))
    .map((os) => {
      const at = { ...statuses[os], isServerBehind: hasOwnServer(project) && isServerBehind(extras.backend) };
      const next = nextThing(at);
      const turn = next.who ? `(${turns[next.who]})` : '';
      return `${t(`pubb.row.${os}`)} 下一步:${titleOf(next, at, t)}${turn}`;
    });
}

const readsOf = (operations: Pick<OperationRegistry, 'call'>): StoreReads => ({
  submitList: (id) => operations.call(publish.submitList, id),
  submitPending: (id, os) => operations.call(publish.submitPending, id, os),
  cloudAppGet: (id) => operations.call(cloud.cloudAppGet, id),
  storeCredList: () => operations.call(playStore.storeCredList),
  storeAccess: () => operations.call(playStore.storeAccess),
  releaseWorkflow: (id) => operations.call(playStore.releaseWorkflow, id),
  playCreation: (id) => operations.call(playStore.playCreation, id),
  iosPushState: (id) => operations.call(appStore.iosPushState, id),
  tfTesters: (id) => operations.call(appStore.tfTesters, id),
});
