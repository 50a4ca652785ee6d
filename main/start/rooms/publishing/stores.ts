import { after } from '../../../../common/waiting/sleep.ts';
import { app } from '../../../../shared/bridge/areas/app.ts';
import { publish } from '../../../../shared/bridge/areas/release/publish.ts';
import { updateListingFields } from '../../../publishing/listing/update-listing.ts';
import { registerStoreAccounts } from '../../../stores/account-operations.ts';
import { createSites } from '../../../stores/apple/sites.ts';
import { billingSetup } from '../../../stores/billing-setup.ts';
import { openWechat } from '../../../stores/open-wechat.ts';
import { registerPushKeyHandlers } from '../../../stores/push/operations.ts';
import { registerReleaseOperations } from '../../../stores/release-operations.ts';
import { storeStatus } from '../../../stores/store-status.ts';
import { registerSubmissions } from '../../../stores/submissions/operations.ts';
import { autoSubmitNotifier } from '../../../stores/submissions/watchers/auto-submit-notifier.ts';
import { AutoSubmitWatcher } from '../../../stores/submissions/watchers/auto-submit-watcher.ts';
import type { House } from '../../shell.ts';
import type { Agent } from '../products/agent.ts';
import { offerAppStoreConnect } from './app-store-connect.ts';
import { offerPlayConsole } from './play-console.ts';
import type { Publishing } from './publishing.ts';
import type { Websites } from './websites.ts';

/** By then the window is up and the sign-in renewed. */
const resumeAfterMs = 15_000;

/** The way of an app from its build into the stores. Answers whether a restart would cut off a piece of it. */
export async function offerStores(
  house: House,
  { parts, build }: Publishing,
  { moreStatus }: Websites,
  { hub }: Agent,
): Promise<() => boolean> {
  const { application, desktop, window } = house;
  const { cloud, projects, cloudAppIdOf } = parts;
  const userDataDir = application.folders.userData;
  const showWindow = () =>
    void window.current?.show().catch((error: unknown) => console.warn('[window]', error));
  const autoSubmits = new AutoSubmitWatcher(
    userDataDir,
    cloud,
    autoSubmitNotifier({ projects, desktop, showWindow }),
  );
  await autoSubmits.init();

  const testflight = registerSubmissions({
    ...parts,
    userDataDir,
    autoSubmits,
    build,
    notify: (event) => window.push(publish.onPublishRemoteBuild, event),
  });
  after(resumeAfterMs, () => void testflight.resume());
  registerStoreAccounts(parts);
  const { ownTasks, pack, chrome } = offerPlayConsole(house, parts);
  const sites = createSites(house.windows, house.stores.siteBrowsers);
  const { isBinding } = offerAppStoreConnect(house, { ...parts, pack, sites }, hub);
  registerReleaseOperations({ ...parts, ownTasks });
  registerPushKeyHandlers({
    ...parts,
    userData: userDataDir,
    secrets: desktop.secrets,
    clipboard: desktop.clipboard,
    sites,
  });
  parts.handle(app.openWechat, async () => ({ opened: await openWechat(desktop) }));

  moreStatus.push((project, appId) => storeStatus({ cloud, autoSubmits }, project, appId));
  hub.hooks.onBilling = async ({ id }, request) => billingSetup(cloud, await cloudAppIdOf(id), request);
  hub.hooks.onUpdateListing = async ({ id: projectId }, fields) => {
    const appId = await cloudAppIdOf(projectId);
    return appId
      ? updateListingFields(parts, { projectId, appId }, fields)
      : '这个产品还没绑定云端，改不了商店资料。';
  };
  return () => chrome.inUse || isBinding() || testflight.sending;
}
