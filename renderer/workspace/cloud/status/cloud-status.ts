import { type CloudAppDetail, liveOf } from '../../../../shared/records/publishing/cloud-app.ts';
import type { PublishEvent } from '../../../../shared/records/publishing/publishing.ts';
import { backendStaleness } from '../../../../shared/release/backend-staleness.ts';
import { velmora } from '../../../ui/bridge.ts';
import { type CloudState, type CloudStatus, cloud } from '../../state/cloud.ts';
import { products } from '../../state/products.ts';
import { isSignedIn, session } from '../../state/session.ts';

const unchanged = { changed: false, changedFiles: 0, changedList: [] };

function statusOf(detail: CloudAppDetail): CloudStatus {
  const { app, local, releaseSync } = detail;
  const live = liveOf(detail.deployments);
  return {
    url: app.published_url ?? undefined,
    publishedAt: live?.finished_at ?? live?.created_at,
    changed: local?.changed ?? false,
    changedFiles: local?.changedFiles ?? 0,
    changedList: local?.changedList ?? [],
    stale: backendStaleness(detail),
    stage: app.stage ?? undefined,
    slug: app.slug,
    sync: releaseSync ?? undefined,
  };
}

/** What the cloud says of one project. While it can't be asked, what was known of it stays. */
async function readCloudStatus(projectId: string): Promise<CloudState['cloudStatus']> {
  return velmora.cloudAppGet(projectId).then(
    async (detail) => {
      const status = detail ? statusOf(detail) : undefined;
      const isElsewhere = !status?.url && (await velmora.liveElsewhere(projectId));
      return { [projectId]: isElsewhere ? { ...unchanged, ...status, elsewhere: true } : status };
    },
    () => ({}),
  );
}

const addCloudStatus = (known: CloudState['cloudStatus']) =>
  cloud.set((now) => ({ ...now, cloudStatus: { ...now.cloudStatus, ...known } }));

/** The last question about each project: one from before may be answered after it. */
const lastAsked = new Map<string, number>();

export async function refreshCloudStatus(projectId: string): Promise<void> {
  if (!isSignedIn(session.get())) return;
  const mine = (lastAsked.get(projectId) ?? 0) + 1;
  lastAsked.set(projectId, mine);
  const known = await readCloudStatus(projectId);
  if (isSignedIn(session.get()) && mine === lastAsked.get(projectId)) addCloudStatus(known);
}

export const refreshAllCloudStatuses = () =>
  Promise.all(products.get().projects.map(({ id }) => refreshCloudStatus(id)));

/** Without a connection nothing was told when the window opened. Answers once all questions have their answers. */
export async function refreshUntoldStatuses(): Promise<void> {
  const { cloudStatus } = cloud.get();
  const untold = products.get().projects.filter(({ id }) => !(id in cloudStatus));
  await Promise.all(untold.map(({ id }) => refreshCloudStatus(id)));
}

/** What has just gone live shows as live before the cloud is asked again. */
export function takePublished({ projectId, phase, url }: PublishEvent): void {
  if (phase !== 'ready' || !url) return;
  const live = {
    url,
    publishedAt: new Date().toISOString(),
    ...unchanged,
  };
  addCloudStatus({ [projectId]: { ...cloud.get().cloudStatus[projectId], ...live } });
}
