import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';

/** The builds that can go to a store, the newest first. */
export const storePackages = (builds: readonly CloudBuild[] = [], store: StorePlatform): CloudBuild[] =>
  builds.filter(
    ({ platform, profile, kind }) => platform === store && profile === 'production' && kind !== 'update',
  );
