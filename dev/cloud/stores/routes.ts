/*
 * Gathers the routes of both acted-out stores into one table. The objects that several groups need
 * are made here once per cloud and passed on, so those groups work on the same state.
 */
import type { Cloud } from '../cloud.ts';
import type { Routes } from '../http/router.ts';
import { appStoreRoutes } from './app-store/routes.ts';
import { testers } from './app-store/testers.ts';
import { billing } from './billing.ts';
import { consoleWork } from './play/console-work.ts';
import { creation } from './play/creation.ts';
import { productionAccess } from './play/production-access.ts';
import { TesterPools } from './play/tester-pool.ts';
import { PublicPages } from './public-pages.ts';
import { pushRoutes } from './push.ts';
import { releaseDraft } from './release-draft.ts';
import { renameRoutes } from './rename/routes.ts';
import { submissions } from './submissions.ts';

export function storeRoutes(cloud: Cloud): Routes {
  const accounts = cloud.storeAccounts;
  // One instance serves all the groups: each `PublicPages` has a server of its own, and a second
  // would compete for the same kept port.
  const pages = new PublicPages(cloud);
  const pool = new TesterPools(cloud, pages);
  return {
    ...accounts.routes(),
    ...pool.routes(),
    ...submissions(cloud, pages),
    ...testers(cloud, pages),
    ...appStoreRoutes(cloud),
    ...renameRoutes(cloud),
    ...pushRoutes(cloud),
    ...billing(cloud),
    ...releaseDraft(cloud, pages, pool),
    ...consoleWork(cloud, accounts),
    ...creation(cloud),
    ...productionAccess(cloud, pool),
  };
}
