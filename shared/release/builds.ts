import type { PublishSource, StorePlatform } from '../records/product-code.ts';
import type { CloudBuild } from '../records/publishing/cloud-app.ts';

const packagesFor = <Build extends CloudBuild>(store: StorePlatform, builds: readonly Build[]): Build[] =>
  builds.filter(({ platform, kind }) => platform === store && kind !== 'update');

/** The builds that can go to a store: no updates, and no packages for testing. */
export const storePackages = <Build extends CloudBuild>(
  builds: readonly Build[] = [],
  store: StorePlatform,
): Build[] => packagesFor(store, builds).filter(({ profile }) => profile === 'production');

/** Those of which the board tells. Of a product that was made elsewhere, packages for testing count, too. */
export const boardPackages = <Build extends CloudBuild>(
  { tova }: Pick<PublishSource, 'tova'>,
  builds: readonly Build[],
  store: StorePlatform,
): Build[] => (tova ? storePackages(builds, store) : packagesFor(store, builds));

const endedStatuses: readonly CloudBuild['status'][] = ['ready', 'failed', 'canceled', 'needs_build'];

export const isBuildRunning = (build: CloudBuild | undefined): boolean =>
  build !== undefined && !endedStatuses.includes(build.status);
