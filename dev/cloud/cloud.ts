import type { Accounts } from './accounts/accounts.ts';
import type { Apps } from './apps.ts';
import type { Releases } from './builds/releases.ts';
import type { CloudGround } from './ground.ts';
import type { UsageBook } from './services/usage.ts';
import type { StoreAccounts } from './stores/store-accounts.ts';
import type { Uploads } from './uploads/uploads.ts';

/** What every area of the cloud is given. An area that is named here asks for `CloudGround` instead. */
export interface Cloud extends CloudGround {
  accounts: Accounts;
  apps: Apps;
  uploads: Uploads;
  releases: Releases;
  storeAccounts: StoreAccounts;
  usage: UsageBook;
}
