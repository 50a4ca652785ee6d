import { lazy, Suspense } from 'react';
import { hasOwnServer } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { backendState } from '../../../shared/release/backend-staleness.ts';
import { goLiveMessages } from '../../messages/go-live/go-live-messages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { useStore } from '../../ui/store.ts';
import { openBoardBuild, useBoardShown } from '../builds/open-board.ts';
import { publishStatus } from '../cloud/status/publish-status.ts';
import { isAppProject } from '../products/endpoint-kind.ts';
import { boards } from '../state/boards.ts';
import { cloud } from '../state/cloud.ts';
import { openGoLive, openManage } from './open-manage.ts';

const PublishAttentionDot = lazy(async () => ({
  default: (await import('../../publishing/news/publish-attention-dot.tsx')).PublishAttentionDot,
}));

/** The two ways out of the chat's head. A dot says that something waits to go live. */
export function ManageButtons({ project }: { project: ProjectRecord }) {
  const t = useT(workspaceMessages);
  const goLive = useT(goLiveMessages);
  const nudged = useStore(boards, (now) => now.nudged);
  const known = useStore(cloud, (now) => now.cloudStatus[project.id]);
  const state = hasOwnServer(project) ? backendState(known?.stale) : publishStatus(project, known);
  return (
    <>
      <Button look="ghost" size="small" title={t('chat.manageTitle')} onClick={() => openManage()}>
        {t('chat.manage')}
      </Button>
      <Button
        look={useBoardShown() ? 'plain' : 'primary'}
        size="small"
        title={goLive('golive.buttonTitle')}
        onClick={() =>
          project.source?.kind === 'publish' ? openBoardBuild(project) : openGoLive(project.id)
        }
      >
        {goLive(isAppProject(project) ? 'golive.buttonApp' : 'golive.button')}
        {(state === 'changed' || nudged) && <i className="attn-dot" />}
        {isAppProject(project) && (
          <Suspense>
            <PublishAttentionDot key={project.id} projectId={project.id} />
          </Suspense>
        )}
      </Button>
    </>
  );
}
