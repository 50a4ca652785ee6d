import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import { resolveIdleTarget } from '../board/idle-target.ts';
import type { PublishingParts } from '../board/parts.ts';
import { resolvePublishTarget } from '../publish-target.ts';
import { repoVisibility } from './repo-visibility.ts';
import { syncPublishRepo } from './sync-publish-repo.ts';

export function registerPublishRepoOperations(parts: PublishingParts): void {
  const { handle, projects, creds } = parts;

  handle(publish.publishSync, async (_page, projectId) =>
    syncPublishRepo(parts, (await resolveIdleTarget(parts, projectId)).project),
  );

  handle(publish.publishRepoVisibility, (_page, { host, path }) => repoVisibility(host, path));

  handle(publish.publishSetToken, async (_page, { projectId, token }) => {
    await resolvePublishTarget(projects, projectId);
    if (token.trim()) await creds.set(projectId, token.trim());
  });
}
