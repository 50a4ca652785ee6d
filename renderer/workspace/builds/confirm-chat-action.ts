import type { AssistantMessage } from '../../../shared/records/chat-message.ts';
import { linkBuildRequest } from '../../publishing/builds/requests/build-requests.ts';
import { openManage, publishWebsite } from '../manage/open-manage.ts';
import { products, selectedEndpoint } from '../state/products.ts';
import { hasPublishBoard, openBoardBuild } from './open-board.ts';
import { startAndroidTestBuild } from './test-package/test-builds.ts';

/** Starts the step that a reply proposes. */
export function confirmChatAction({
  id,
  action,
  endpointId,
}: AssistantMessage & { endpointId?: string }): void {
  const target = products.get().projects.find((project) => project.id === endpointId) ?? selectedEndpoint();
  if (!action || !target) return;
  const { kind, platform } = action;
  if (kind === 'publish_web') publishWebsite(target.id);
  else if (kind === 'build_preview') startAndroidTestBuild(target);
  else if (hasPublishBoard(target)) {
    const wantsBuild = platform !== undefined;
    linkBuildRequest(id, openBoardBuild(target, platform, wantsBuild), wantsBuild);
  } else openManage({ projectId: target.id, store: platform });
}
