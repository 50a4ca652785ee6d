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

const endedStatuses: readonly CloudBuild['status'][] = ['ready', 'failed', 'canceled', 'needs_build'];

export const isBuildRunning = (build: CloudBuild | undefined): boolean =>
  build !== undefined && !endedStatuses.includes(build.status);
