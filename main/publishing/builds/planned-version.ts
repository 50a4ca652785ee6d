import type { VersionPlan } from '../../../shared/bridge/areas/release/play-store.ts';
import type { PublishSource, StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import { nextVersion } from '../../../shared/versions.ts';
import { planVersionBump } from '../app-config/version-bump.ts';
import type { PublishingParts } from '../board/parts.ts';
import { readPublishSource } from '../publish-target.ts';

type VersionParts = Pick<PublishingParts, 'cloud' | 'client'>;

/** Which version a project's next store build carries. What can't be asked of the cloud counts as nothing. */
export async function planStoreVersion(
  { cloud, client }: VersionParts,
  project: ProjectRecord,
  appId: string | null,
  platform: StorePlatform,
): Promise<VersionPlan> {
  const [source, builds, live] = await Promise.all([
    readPublishSource(project),
    appId ? earlierBuilds(cloud, appId) : [],
    appId ? client.storeVersions(appId).catch(() => undefined) : undefined,
  ]);
  return plannedVersion(source ?? { identifiers: {} }, builds, live?.[platform]);
}

/** Above what the store shows, and above the last store build of an app that is made here. */
export function plannedVersion(
  { tova, identifiers, versionOverride }: Pick<PublishSource, 'tova' | 'identifiers' | 'versionOverride'>,
  builds: readonly CloudBuild[],
  live: string | null | undefined,
): VersionPlan {
  const plan = planVersionBump(
    versionOverride ?? identifiers.version ?? null,
    tova && lastStoreVersion(builds),
  );
  const next = nextVersion(plan.next ?? undefined, live) ?? null;
  return { ...plan, next, willBump: plan.willBump || next !== plan.next };
}

function lastStoreVersion(builds: readonly CloudBuild[]): string | undefined {
  const [newest] = builds
    .filter(({ kind, profile, version_name }) => kind === 'build' && profile === 'production' && version_name)
    .sort((a, b) => b.created_at.localeCompare(a.created_at));
  return newest?.version_name ?? undefined;
}

/** None when they can't be listed. */
export const earlierBuilds = (cloud: VersionParts['cloud'], appId: string): Promise<CloudBuild[]> =>
  cloud.listBuilds(appId).then(
    ({ builds }) => builds,
    () => [],
  );
