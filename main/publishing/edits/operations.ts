import { projects as projectRequests } from '../../../shared/bridge/areas/projects.ts';
import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import type { PublishContext } from '../publish-context.ts';
import { replaceAppIcons } from './replace-icons.ts';
import { addPublishTarget, setPublishVersion } from './source-edits.ts';

export function registerPublishEdits({
  handle,
  projects,
}: Pick<PublishContext, 'handle' | 'projects'>): void {
  handle(publish.publishSetVersion, (_page, { projectId, version }) =>
    setPublishVersion(projects, projectId, version ?? ''),
  );
  handle(publish.publishAddTarget, (_page, { projectId, target, signing }) =>
    addPublishTarget(projects, projectId, target === 'ios' ? 'ios' : 'android', signing),
  );
  handle(projectRequests.replaceAppIcon, async (_page, { projectId, ...images }) =>
    replaceAppIcons((await projects.require(projectId)).dir, images),
  );
}
