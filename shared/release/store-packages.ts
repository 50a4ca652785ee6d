import type { StorePlatform } from '../records/product-code.ts';
import type { CloudBuild } from '../records/publishing/cloud-app.ts';

/** The builds that can go to a store: no updates, and no packages for testing. */
export const storePackages = <Build extends CloudBuild>(
  builds: readonly Build[] = [],
  store: StorePlatform,
): Build[] =>
  builds.filter(
    ({ platform, kind, profile }) => platform === store && kind !== 'update' && profile !== 'preview',
  );
