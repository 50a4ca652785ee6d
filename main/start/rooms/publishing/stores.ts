import { app } from '../../../../shared/bridge/areas/app.ts';
import { publish } from '../../../../shared/bridge/areas/release/publish.ts';
import type { ChatHooks } from '../../../agent/chat/hooks.ts';
import { releaseStatus } from '../../../cloud/apps/release-status.ts';
import type { BoardHooks } from '../../../publishing/board/parts.ts';
import { updateListingFields } from '../../../publishing/listing/update-listing.ts';
import { registerStoreAccounts } from '../../../stores/account-operations.ts';
import { createSites } from '../../../stores/apple/sites.ts';
import { billingSetup } from '../../../stores/billing-setup.ts';
import { nextThings } from '../../../stores/next-things.ts';
import { openWechat } from '../../../stores/open-wechat.ts';
import { registerPushKeyHandlers } from '../../../stores/push/operations.ts';
import { registerReleaseOperations } from '../../../stores/release-operations.ts';
import { storeStatus } from '../../../stores/store-status.ts';
import { registerSubmissions } from '../../../stores/submissions/operations.ts';
import { submitOrder } from '../../../stores/submissions/submit.ts';
import { autoSubmitNotifier } from '../../../stores/submissions/watchers/auto-submit-notifier.ts';
import { AutoSubmitWatcher } from '../../../stores/submissions/watchers/auto-submit-watcher.ts';
import type { House } from '../../shell.ts';
import { offerAppStoreConnect } from './app-store-connect.ts';
import { offerPlayConsole } from './play-console.ts';
import type { Publishing } from './publishing.ts';

/** The way of an app from its build into the stores. */
export async function offerStores(house: House, { publishing }: { publishing: Publishing }) {
  const { parts, build } = publishing;
  const { application, desktop, window } = house;
  const { cloud, projects, cloudAppIdOf } = parts;
  const userDataDir = application.folders.userData;
  const showWindow = () =>
    void window.current?.show().catch((error: unknown) => console.warn('[window]', error));
  const autoSubmits = new AutoSubmitWatcher(
    userDataDir,
    cloud,
    (projectId, order) => submitOrder(parts, projectId, order),
    autoSubmitNotifier({ projects, desktop, showWindow }),
  );
  await autoSubmits.init();

  const submissions = registerSubmissions({
    ...parts,
    userDataDir,
    autoSubmits,
    build,
    notify: (event) => window.push(publish.onPublishRemoteBuild, event),
  });
  await submissions.testflight.resume();
  registerStoreAccounts(parts);
  const { ownTasks, pack, chrome } = offerPlayConsole(house, parts);
  const sites = createSites(house.windows, house.stores.siteBrowsers);
  const appStoreConnect = offerAppStoreConnect(house, { ...parts, pack, sites });
  registerReleaseOperations({ ...parts, ownTasks });
  const ensureCapabilities = registerPushKeyHandlers({
    ...parts,
    userData: userDataDir,
    secrets: desktop.secrets,
    clipboard: desktop.clipboard,
    sites,
  });
  parts.handle(app.openWechat, async () => ({ opened: await openWechat(desktop) }));

  const hooks = {
    ...appStoreConnect.hooks,
    ...submissions,
    ensureCapabilities,
    onReleaseStatus: (project) =>
      releaseStatus(
        {
          ...parts,
          more: [
            (one, appId) => storeStatus({ cloud, autoSubmits }, one, appId),
            (one) => nextThings(house.registry, one),
          ],
        },
        project,
      ),
    onBilling: async ({ id }, request) => billingSetup(cloud, await cloudAppIdOf(id), request),
    async onUpdateListing({ id: projectId }, fields) {
      const appId = await cloudAppIdOf(projectId);
      if (!appId) throw new Error('这个产品还没绑定云端，改不了商店资料。');
      return updateListingFields(parts, { projectId, appId }, fields);
    },
  } satisfies ChatHooks & BoardHooks;
  return {
    /** A restart would cut off a piece of it. */
    working: () => chrome.inUse || appStoreConnect.isBinding() || submissions.testflight.sending,
    hooks,
  };
}
